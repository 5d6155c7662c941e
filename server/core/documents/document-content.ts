import { format_date, format_date_time } from '../../../protocol/dates.ts';
import { paise } from '../../../protocol/values.ts';

/** A text, a number, an amount, or a date as it is stored, with or without a time. */
export type Cell = string | number | { rupees: number | string } | { date: string } | null | undefined;

/** One description for PDF and spreadsheet. Widths and alignment follow from what the columns hold. */
export type Table<Column extends string = string> = {
  title?: string;
  columns: Column[];
  /** A row of one cell is a heading over the rows below it. */
  rows: Cell[][];
  /** The last rows. Each cell names its column. */
  totals?: Partial<Record<Column, Cell>>[];
  /** Lines above the columns of a spreadsheet. */
  heading?: string[];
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

const decimals = new Intl.NumberFormat('en-IN', { minimumFractionDigits: 2, signDisplay: 'negative' });
export const hasTime = (date: string) => date.length > 10;

/**
 * Without the characters that neither XML nor a font knows. Texts pasted from a word processor have them: its soft line
 * breaks become blanks.
 */
export const printable = (text: string) =>
  text.replace(/[\v\f]/g, ' ').replace(/[^\t\n\r\u{20}-\u{D7FF}\u{E000}-\u{FFFD}\u{10000}-\u{10FFFF}]/gu, '');

export function show(cell: Cell): string {
  if (cell == null) return '';
  if (typeof cell !== 'object') return printable(String(cell));
  if ('rupees' in cell) return `Rs ${decimals.format(paise(cell.rupees) / 100)}`;
  return hasTime(cell.date) ? format_date_time(cell.date) : format_date(cell.date);
}

export const isHeading = (row: Cell[], { columns }: Table) => row.length === 1 && columns.length > 1;

export function totalRows({ columns, totals = [] }: Table): Cell[][] {
  const unknown = totals.flatMap(Object.keys).find(name => !columns.includes(name));
  if (unknown) throw new Error(`A total stands under "${unknown}", but no column has that name.`);
  return totals.map(total => columns.map(column => total[column]));
}

/** Whether a column holds numbers, which stand at its right, as does its title. */
export function holdsNumbers(table: Table, at: number) {
  const rows = [...table.rows, ...totalRows(table)];
  const sample = rows.find(row => !isHeading(row, table) && show(row[at]))?.[at];
  return typeof sample === 'number' || (typeof sample === 'object' && !!sample && 'rupees' in sample);
}
