import { fonts, runsOf } from './fonts.ts';
import { drawPicture } from './pdf-picture.ts';

export const ink = '#1d2433';
export const pale = '#5d6778';
const rule = '#cfd5df';
const margin = 42;

export type Style = {
  font?: 'regular' | 'bold';
  size?: number;
  color?: string;
  /** Above and below the text. */
  padding?: number;
  fill?: string;
  /** With a line below. */
  ruled?: boolean;
};
/** A text with its place from the left margin; by default it has the whole width. */
export type Box = { text: string; x?: number; width?: number; align?: 'right' | 'center'; color?: string };
export type Writer = ReturnType<typeof openWriter>;

export const linesOf = (text: string) => text.replaceAll('\t', ' ').split(/\r?\n/);

/** Looking for other letters in every cell would slow a long list down. */
const isAscii = (text: string) => /^[ -~]*$/.test(text);

const letters = new Intl.Segmenter();
/** With their accents and vowel signs, which have other widths by themselves. */
const lettersOf = (word: string) => Array.from(letters.segment(word), ({ segment }) => segment);

/** The library keeps each word of a sheet in a piece of its own. For thousands of sheets there would not be enough memory. */
function pack({ content }: PDFKit.PDFPage) {
  const sheet = content as unknown as { buffer: Uint8Array[] };
  sheet.buffer = [Buffer.concat(sheet.buffer)];
}

/** Writes A4 sheets from top to bottom and begins a new one where the last is full. */
export function openWriter(doc: PDFKit.PDFDocument, layout: 'portrait' | 'landscape') {
  const firstSheet = doc.bufferedPageRange().count;
  let y = 0;
  /** Where this sheet's own text begins. */
  let top = 0;
  let writeHead = () => {};

  function newSheet() {
    if (doc.page) pack(doc.page);
    doc.addPage({ size: 'A4', layout, margin: 0 });
    top = y = margin;
    writeHead();
    top = y;
  }
  newSheet();
  const room = doc.page.width - 2 * margin;
  const bottom = doc.page.height - margin - 12;

  /** Begins a new sheet unless this one has that much height left. */
  function ensureRoom(height: number) {
    if (y + height > bottom && y > top) newSheet();
  }

  let textFont: 'regular' | 'bold' = 'regular';
  /** All fonts stand on one line. By default each would hang from its own height. */
  let ascent = 0;
  function setStyle({ font = 'regular', size = 9, color = ink }: Style) {
    textFont = font;
    ascent = (size * fonts.regular.ascent) / fonts.regular.unitsPerEm;
    doc.font(font, size).fillColor(color);
  }

  /** Goes through a line's runs of letters, each in its font, and returns the line's width. */
  function eachRun(line: string, visit?: (run: string, offset: number) => void) {
    let width = 0;
    for (const { run, font } of runsOf(line, textFont)) {
      doc.font(font);
      visit?.(run, width);
      width += doc.widthOfString(run);
    }
    doc.font(textFont);
    return width;
  }

  const widthOf = (text: string) => (isAscii(text) ? doc.widthOfString(text) : eachRun(text));

  /** Each part is measured once: a line of letters without width would else be measured anew for each of them. */
  function wrap(text: string, width: number): string[] {
    // Allows for rounding errors in sums of widths.
    const limit = width + 0.01;
    return linesOf(text).flatMap(paragraph => {
      if (widthOf(paragraph) <= limit) return paragraph;
      const lines: string[] = [];
      let line = '';
      let used = 0;
      const parts = paragraph.split(/(?<= )|(?= )/);
      // A word that is wider than a whole line is broken between letters.
      for (const part of parts.flatMap(word => (widthOf(word) <= limit ? word : lettersOf(word)))) {
        const more = widthOf(part);
        used += more;
        if (used > limit) {
          // Nobody sees a blank at the end of a line.
          if (part === ' ') continue;
          lines.push(line);
          line = '';
          used = more;
        }
        line += part;
      }
      return [...lines, line];
    });
  }

  function put(text: string, at: number, { x = 0, width = room, align }: Omit<Box, 'text'> = {}) {
    const free = align ? width - widthOf(text.trimEnd()) : 0;
    const left = margin + x + (align === 'center' ? free / 2 : free);
    const draw = (run: string, offset = 0) =>
      doc.text(run, left + offset, at + ascent, { lineBreak: false, baseline: 'alphabetic' });
    if (isAscii(text)) draw(text);
    else eachRun(text, draw);
  }

  const drawLine = (at: number, color: string) =>
    doc
      .moveTo(margin, at)
      .lineTo(margin + room, at)
      .lineWidth(0.5)
      .stroke(color);

  /** Writes texts side by side, each wrapped within its width. More than a few lines may continue on the next sheet. */
  function write(boxes: Box[], style: Style = {}) {
    const { padding = 0, fill, ruled } = style;
    setStyle(style);
    const height = doc.currentLineHeight() * 1.12;
    let remaining = boxes.map(({ text, width = room }) => wrap(text, width));
    do {
      const count = Math.max(...remaining.map(lines => lines.length));
      ensureRoom(Math.min(count, 5) * height + 2 * padding);
      const fitting = Math.min(count, Math.max(1, Math.floor((bottom - y - 2 * padding) / height)));
      const end = y + fitting * height + 2 * padding;
      if (fill) doc.rect(margin, y, room, end - y).fill(fill);
      if (ruled) drawLine(end, rule);
      // A new sheet's head and the lines have colours and a font of their own.
      setStyle(style);
      boxes.forEach((box, column) => {
        if (box.color) doc.fillColor(box.color);
        remaining[column].slice(0, fitting).forEach((line, at) => put(line, y + padding + at * height, box));
        if (box.color) setStyle(style);
      });
      y = end;
      remaining = remaining.map(lines => lines.slice(fitting));
    } while (remaining.some(lines => lines.length));
  }

  return {
    width: room,
    ensureRoom,
    setStyle,
    widthOf,
    write,
    skip: (height: number) => void (y += height),
    drawLine: () => void drawLine(y, ink),

    /** Writes a head now and at the top of each sheet that `writeRest` begins. */
    underHead(head: () => void, writeRest: () => void) {
      head();
      writeHead = head;
      writeRest();
      writeHead = () => {};
    },

    /** Draws a picture at the right margin; `writeBeside` writes to its left. */
    besidePicture(picture: Uint8Array, side: number, writeBeside: () => void) {
      const end = y + side;
      drawPicture(doc, picture, margin + room - side, y, side);
      writeBeside();
      y = Math.max(y, end);
    },

    numberSheets(name: string) {
      const sheets = doc.bufferedPageRange().count - firstSheet;
      setStyle({ size: 8, color: pale });
      for (let sheet = 0; sheet < sheets; sheet++) {
        doc.switchToPage(firstSheet + sheet);
        doc.fillColor(pale);
        put(name, bottom + 14);
        put(`Page ${sheet + 1} of ${sheets}`, bottom + 14, { align: 'right' });
      }
    },
  };
}
