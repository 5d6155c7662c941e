import PDFDocument from 'pdfkit';
import { holdsNumbers, isHeading, show, totalRows, type Cell, type Page, type Table } from './document-content.ts';
import { fonts } from './fonts.ts';
import { linesOf, openWriter, pale, type Style, type Writer } from './pdf-writer.ts';

const sum = (numbers: number[]) => numbers.reduce((total, number) => total + number, 0);

export function writePdf(pages: Page[]): Uint8Array {
  const doc = new PDFDocument({ autoFirstPage: false, bufferPages: true, info: { Title: pages[0]?.title } });
  // The library accepts opened fonts too, though its types don't say so.
  for (const [name, font] of Object.entries(fonts)) doc.registerFont(name, font as never);
  for (const page of pages) writePage(doc, page);
  doc.end();
  return doc.read();
}

function writePage(doc: PDFKit.PDFDocument, { society, title, facts = {}, picture, body = [] }: Page) {
  const isWide = body.some(part => 'columns' in part && part.columns.length > 7);
  const writer = openWriter(doc, isWide ? 'landscape' : 'portrait');
  writer.write([{ text: society.name, align: 'center' }], { font: 'bold', size: 16 });
  writer.write([{ text: society.address, align: 'center' }], { color: pale });
  writer.skip(6);
  writer.drawLine();
  writer.skip(12);
  writer.write([{ text: title, align: 'center' }], { font: 'bold', size: 12 });
  writer.skip(8);
  if (picture) writer.besidePicture(picture, 90, () => writeFacts(writer, facts, writer.width - 110));
  else writeFacts(writer, facts, writer.width);
  for (const part of body) {
    writer.skip(14);
    // No title or table head stays alone at the foot of a sheet.
    writer.ensureRoom(100);
    if (part.title) writer.write([{ text: part.title }], { font: 'bold', size: 10.5 });
    writer.skip(4);
    if ('columns' in part) writeTable(writer, part);
    else for (const text of linesOf(part.text)) writer.write([{ text }]);
  }
  writer.numberSheets(`${society.name}, ${title}`);
}

/** Two facts share a line; a long one gets its own. */
function writeFacts(writer: Writer, facts: Record<string, Cell>, room: number) {
  const filled = Object.entries(facts)
    .map(([name, cell]) => ({ name, text: show(cell) }))
    .filter(({ text }) => text);
  writer.setStyle({});
  const nameWidth = Math.max(0, ...filled.map(({ name }) => writer.widthOf(name))) + 12;
  const half = room / 2;
  const isLong = ({ text }: { text: string }) => writer.widthOf(text) > half - nameWidth - 12;
  const lines: (typeof filled)[] = [];
  for (const fact of filled) {
    const last = lines.at(-1);
    if (last?.length === 1 && !isLong(last[0]) && !isLong(fact)) last.push(fact);
    else lines.push([fact]);
  }
  for (const line of lines) {
    const boxes = line.flatMap(({ name, text }, at) => [
      { text: name, x: at * half, width: nameWidth, color: pale },
      { text, x: at * half + nameWidth, width: room - at * half - nameWidth },
    ]);
    writer.write(boxes, { padding: 1.5 });
  }
}

const normal: Style = { size: 8.5, padding: 4, ruled: true };
const strong: Style = { ...normal, font: 'bold' };
/** On both sides of a column. */
const gap = 6;

function writeTable(writer: Writer, table: Table) {
  const { columns, rows } = table;
  const places = placeColumns(writer, table);
  const writeRow = (row: Cell[], style: Style) =>
    writer.write(
      places.map((place, at) => ({ ...place, text: show(row[at]) })),
      style,
    );
  const writeRows = () => {
    for (const row of rows) {
      if (isHeading(row, table)) {
        writer.ensureRoom(50);
        writer.write([{ text: show(row[0]), x: gap, width: writer.width - 2 * gap }], strong);
      } else writeRow(row, normal);
    }
    for (const row of totalRows(table)) writeRow(row, strong);
  };
  writer.underHead(() => writeRow(columns, { ...strong, fill: '#eef1f6' }), writeRows);
}

function placeColumns(writer: Writer, table: Table) {
  const { columns } = table;
  const totals = totalRows(table);
  const rows = table.rows.filter(row => !isHeading(row, table));
  const min = columns.map(() => 0);
  const max = columns.map(() => 0);
  const measure = (style: Style, measured: Cell[][]) => {
    writer.setStyle(style);
    for (const row of measured) {
      row.forEach((cell, at) => {
        const text = show(cell);
        // Only texts are broken into lines.
        const words = typeof cell === 'string' ? text.split(/\s/) : [text];
        min[at] = Math.max(min[at], ...words.map(writer.widthOf));
        max[at] = Math.max(max[at], ...linesOf(text).map(writer.widthOf));
      });
    }
  };
  measure(strong, [columns, ...totals]);
  measure(normal, rows);
  const widths = shareWidth(min, max, writer.width - 2 * gap * columns.length);
  return widths.map((width, at) => {
    const align = holdsNumbers(table, at) ? ('right' as const) : undefined;
    return { x: sum(widths.slice(0, at)) + (2 * at + 1) * gap, width, align };
  });
}

/** Each column gets room for its longest word; then narrow ones get their full width and wide ones share the rest. */
function shareWidth(min: number[], max: number[], room: number): number[] {
  const spare = room - sum(min);
  const missing = max.map((width, at) => width - min[at]);
  const widths = spare < 0 ? distribute(min, room) : distribute(missing, spare).map((more, at) => min[at] + more);
  return widths.map(width => (width * room) / sum(widths));
}

function distribute(wanted: number[], room: number): number[] {
  const given = wanted.map(() => 0);
  const smallestFirst = [...wanted.keys()].sort((one, other) => wanted[one] - wanted[other]);
  smallestFirst.forEach((at, done) => {
    given[at] = Math.min(wanted[at], (room - sum(given)) / (wanted.length - done));
  });
  return given;
}
