import PDFDocument from 'pdfkit';
import QRCode from 'qrcode';
import writeExcelFile from 'write-excel-file/node';
import { format, format_date, format_date_time } from '../../protocol/dates.ts';
import { paise } from '../../protocol/values.ts';
import { fonts } from './fonts.ts';
import { linesOf, openWriter, pale, type Look, type Writer } from './pdf-writer.ts';

/** A text, a number, an amount, or a date as the server keeps it, with or without a time. */
export type Cell = string | number | { rupees: number | string } | { date: string } | null | undefined;

/** One description for paper and spreadsheet. Widths and sides follow from what the columns hold. */
export type Table = {
  title?: string;
  columns: string[];
  /** A row of one cell is a heading over the rows below it. */
  rows: Cell[][];
  totals?: Cell[][];
};

export type Page = {
  society: { name: string; address: string };
  title: string;
  /** Names with their values; what has no value is left out. */
  facts?: Record<string, Cell>;
  /** PNG or JPEG. */
  picture?: Uint8Array;
  body?: (Table | { title?: string; text: string })[];
};

/** The table of some records: each column's title with what it tells of a record. */
export const tableOf = <Row>(records: readonly Row[], columns: Record<string, (record: Row) => Cell>): Table => ({
  columns: Object.keys(columns),
  rows: records.map(record => Object.values(columns).map(tell => tell(record))),
});

const decimals = new Intl.NumberFormat('en-IN', { minimumFractionDigits: 2, signDisplay: 'negative' });
const hasTime = (date: string) => date.length > 10;

function show(cell: Cell): string {
  if (cell == null) return '';
  if (typeof cell !== 'object') return String(cell);
  if ('rupees' in cell) return `Rs ${decimals.format(paise(cell.rupees) / 100)}`;
  return hasTime(cell.date) ? format_date_time(cell.date) : format_date(cell.date);
}

const isNumber = (cell: Cell) => typeof cell === 'number' || (typeof cell === 'object' && !!cell && 'rupees' in cell);
const isHeading = (row: Cell[], { columns }: Table) => row.length === 1 && columns.length > 1;
const sum = (numbers: number[]) => numbers.reduce((total, number) => total + number, 0);

/** One paper, or several in one file, each with page numbers of its own. */
export function pdf(pages: Page | Page[]): Uint8Array {
  const all = [pages].flat();
  const doc = new PDFDocument({ autoFirstPage: false, bufferPages: true, info: { Title: all[0]?.title } });
  // The library takes opened fonts too, its types don't say so.
  for (const [name, font] of Object.entries(fonts)) doc.registerFont(name, font as never);
  for (const page of all) writePage(doc, page);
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
  if (picture) writer.besidePicture(picture, 90, () => writeFacts(writer, facts, writer.room - 110));
  else writeFacts(writer, facts, writer.room);
  for (const part of body) {
    writer.skip(14);
    // No title or table head stays alone at the foot of a sheet.
    writer.keep(100);
    if (part.title) writer.write([{ text: part.title }], { font: 'bold', size: 10.5 });
    writer.skip(4);
    if ('columns' in part) writeTable(writer, part);
    else for (const text of linesOf(part.text)) writer.write([{ text }]);
  }
  writer.numberSheets(`${society.name}, ${title}`);
}

/** Two facts stand on a line; a long one has its own. */
function writeFacts(writer: Writer, facts: Record<string, Cell>, room: number) {
  const known = Object.entries(facts)
    .map(([name, cell]) => ({ name, text: show(cell) }))
    .filter(({ text }) => text);
  writer.setLook({});
  const nameWidth = Math.max(0, ...known.map(({ name }) => writer.widthOf(name))) + 12;
  const half = room / 2;
  const isLong = ({ text }: { text: string }) => writer.widthOf(text) > half - nameWidth - 12;
  const lines: (typeof known)[] = [];
  for (const fact of known) {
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

const normal: Look = { size: 8.5, padding: 4, ruled: true };
const strong: Look = { ...normal, font: 'bold' };
/** On both sides of a column. */
const gap = 6;

function writeTable(writer: Writer, table: Table) {
  const { columns, rows, totals = [] } = table;
  const places = placeColumns(writer, table);
  const writeRow = (row: Cell[], look: Look) =>
    writer.write(
      places.map((place, at) => ({ ...place, text: show(row[at]) })),
      look,
    );
  const writeRows = () => {
    for (const row of rows) {
      if (isHeading(row, table)) {
        writer.keep(50);
        writer.write([{ text: show(row[0]), x: gap, width: writer.room - 2 * gap }], strong);
      } else writeRow(row, normal);
    }
    for (const row of totals) writeRow(row, strong);
  };
  writer.underHead(() => writeRow(columns, { ...strong, fill: '#eef1f6' }), writeRows);
}

function placeColumns(writer: Writer, table: Table) {
  const { columns, totals = [] } = table;
  const rows = table.rows.filter(row => !isHeading(row, table));
  const min = columns.map(() => 0);
  const max = columns.map(() => 0);
  const measure = (look: Look, measured: Cell[][]) => {
    writer.setLook(look);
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
  const widths = shareWidth(min, max, writer.room - 2 * gap * columns.length);
  return widths.map((width, at) => {
    const sample = [...rows, ...totals].find(row => show(row[at]))?.[at];
    const align = isNumber(sample) ? ('right' as const) : undefined;
    return { x: sum(widths.slice(0, at)) + (2 * at + 1) * gap, width, align };
  });
}

/** Each column gets room for its longest word; then narrow ones get all they want and wide ones share what is left. */
function shareWidth(min: number[], max: number[], room: number): number[] {
  const spare = room - sum(min);
  const wishes = max.map((width, at) => width - min[at]);
  const widths = spare < 0 ? deal(min, room) : deal(wishes, spare).map((more, at) => min[at] + more);
  return widths.map(width => (width * room) / sum(widths));
}

function deal(wanted: number[], room: number): number[] {
  const dealt = wanted.map(() => 0);
  const smallestFirst = [...wanted.keys()].sort((one, other) => wanted[one] - wanted[other]);
  smallestFirst.forEach((at, done) => {
    dealt[at] = Math.min(wanted[at], (room - sum(dealt)) / (wanted.length - done));
  });
  return dealt;
}

/** In letters; longer texts are wrapped. */
const widestColumn = 60;

/** An .xlsx file with a sheet for each named table. */
export async function spreadsheet(sheets: Record<string, Table>): Promise<Uint8Array> {
  const data = Object.entries(sheets).map(([sheet, table]) => {
    const { columns, rows, totals = [] } = table;
    const strongRow = (row: Cell[]) => row.map(cell => ({ ...valueOf(cell), fontWeight: 'bold' as const }));
    return {
      sheet,
      stickyRowsCount: 1,
      columns: columns.map((title, at) => {
        const longest = rows.reduce((length, row) => Math.max(length, show(row[at]).length), title.length);
        return { width: Math.min(longest * 1.1 + 2, widestColumn) };
      }),
      data: [
        strongRow(columns),
        ...rows.map(row => (isHeading(row, table) ? strongRow(row) : row.map(valueOf))),
        ...totals.map(strongRow),
      ],
    };
  });
  return writeExcelFile(data).toBuffer();
}

/** The cell as a value of its own kind. A text stays a text, also one that looks like a formula. */
function valueOf(cell: Cell) {
  if (cell == null || cell === '') return null;
  if (typeof cell === 'string')
    return { value: cell, type: String, wrap: cell.length > widestColumn || cell.includes('\n') };
  if (typeof cell === 'number') return { value: cell };
  if ('rupees' in cell) return { value: paise(cell.rupees) / 100, format: '"Rs "#,##0.00;"Rs "-#,##0.00' };
  const utc = format(cell.date, 'YYYY-MM-DDTHH:mmZ');
  return utc ? { value: new Date(utc), format: hasTime(cell.date) ? 'dd mmm yyyy h:mm AM/PM' : 'dd mmm yyyy' } : null;
}

/** A PNG. */
export const qrPicture = (text: string): Promise<Uint8Array> => QRCode.toBuffer(text, { width: 480 });
