import { crc32, deflateSync } from 'node:zlib';
import { create } from 'qrcode';
import { fonts, runsOf } from './fonts.ts';

/** A QR code between lines of text. The first line of each group is its heading. */
export type QrCard = { code: string; above: string[]; below: string[] };

const width = 640;
const margin = 40;
const qrSize = 440;
const lineHeight = 52;

type Point = [x: number, y: number];
/** A closed outline. */
type Shape = Point[];

/** Draws the card as a PNG, black on white. */
export function drawQrCard({ code, above, below }: QrCard): Uint8Array {
  const qrTop = 2 * margin + above.length * lineHeight;
  const belowTop = qrTop + qrSize + margin;
  const lines = (texts: string[], top: number) =>
    texts.flatMap((text, at) =>
      textShapes(text, at ? 'regular' : 'bold', at ? 30 : 42, top + (at + 0.75) * lineHeight),
    );
  const shapes = [...lines(above, margin), ...qrShapes(code, qrTop), ...lines(below, belowTop)];
  return png(fill(shapes, belowTop + below.length * lineHeight + margin));
}

function qrShapes(code: string, top: number): Shape[] {
  const { size, data } = create(code).modules;
  const side = Math.floor(qrSize / size);
  const left = Math.floor((width - side * size) / 2);
  return [...data].flatMap((isDark, at): Shape[] => {
    const [x, y] = [left + (at % size) * side, top + Math.floor(at / size) * side];
    // prettier-ignore
    return isDark ? [[[x, y], [x + side, y], [x + side, y + side], [x, y + side]]] : [];
  });
}

/** The outlines of a centred line, which gets smaller where it would not fit. */
function textShapes(text: string, usual: 'regular' | 'bold', size: number, baseline: number): Shape[] {
  const letters = runsOf(text, usual).flatMap(({ run, font }) => {
    const { glyphs, positions } = fonts[font].layout(run);
    return glyphs.map((glyph, at) => ({ glyph, ...positions[at], unit: 1 / fonts[font].unitsPerEm }));
  });
  const length = letters.reduce((sum, { xAdvance, unit }) => sum + xAdvance * unit, 0);
  const fittingSize = Math.min(size, (width - 2 * margin) / length);
  const shapes: Shape[] = [];
  let pen = (width - length * fittingSize) / 2;
  for (const { glyph, xAdvance, xOffset, yOffset, unit } of letters) {
    const scale = unit * fittingSize;
    for (const { command, args } of glyph.path.commands) {
      const points: Point[] = [];
      for (let n = 0; n < args.length; n += 2)
        points.push([pen + (args[n] + xOffset) * scale, baseline - (args[n + 1] + yOffset) * scale]);
      if (command === 'moveTo') shapes.push([]);
      const shape = shapes.at(-1)!;
      if (points.length < 2) shape.push(...points);
      else shape.push(...[0.25, 0.5, 0.75, 1].map(t => onCurve([shape.at(-1)!, ...points], t)));
    }
    pen += xAdvance * scale;
  }
  return shapes;
}

/** The point at `t`, from 0 to 1, of a Bézier curve: points between its points, until one is left. */
function onCurve(points: Point[], t: number): Point {
  if (points.length === 1) return points[0];
  const between = points.slice(1).map(([x, y], at): Point => {
    const [fromX, fromY] = points[at];
    return [fromX + (x - fromX) * t, fromY + (y - fromY) * t];
  });
  return onCurve(between, t);
}

/** Samples for each pixel in both directions, which smooth the edges. */
const samples = 4;

/** Rows of grey values, with the shapes filled by the non-zero rule. */
function fill(shapes: Shape[], height: number): Uint8ClampedArray[] {
  const crossings = Array.from({ length: height * samples }, (): { x: number; turn: number }[] => []);
  for (const shape of shapes)
    shape.forEach((point, at) => {
      const [x0, y0, x1, y1] = [...shape.at(at - 1)!, ...point].map(value => value * samples);
      for (let y = Math.ceil(Math.min(y0, y1)); y < Math.max(y0, y1); y++)
        crossings[y]?.push({ x: Math.round(x0 + ((y - y0) * (x1 - x0)) / (y1 - y0)), turn: Math.sign(y1 - y0) });
    });
  const rows = Array.from({ length: height }, () => new Uint8ClampedArray(width).fill(255));
  crossings.forEach((line, y) => {
    const row = rows[Math.floor(y / samples)];
    let winding = 0;
    line.sort((one, other) => one.x - other.x);
    line.forEach(({ x: from, turn }, at) => {
      winding += turn;
      if (winding) for (let x = from; x < line[at + 1].x; x++) row[Math.floor(x / samples)] -= 256 / samples ** 2;
    });
  });
  return rows;
}

function png(rows: Uint8ClampedArray[]) {
  const uint32 = (value: number) => Buffer.from(value.toString(16).padStart(8, '0'), 'hex');
  const chunk = (type: string, ...parts: Uint8Array[]) => {
    const body = Buffer.concat([Buffer.from(type), ...parts]);
    return Buffer.concat([uint32(body.length - type.length), body, uint32(crc32(body))]);
  };
  const eightBitGrey = Buffer.of(8, 0, 0, 0, 0);
  const unfiltered = Buffer.of(0);
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', uint32(width), uint32(rows.length), eightBitGrey),
    chunk('IDAT', deflateSync(Buffer.concat(rows.flatMap(row => [unfiltered, Buffer.from(row)])))),
    chunk('IEND'),
  ]);
}
