import { printable, show, type Cell, type Page, type Table } from './document-content.ts';
import type { DocumentJob } from './document-worker.ts';
import type { QrCard } from './qr-card.ts';
import { openWorker } from './worker.ts';

export type { Cell, Page, Table };

/** The table of some records: each column's title with the function that gives its cell. */
export const tableOf = <Row, Columns extends Record<string, (record: Row) => Cell>>(
  records: readonly Row[],
  columns: Columns,
): Table<keyof Columns & string> => ({
  columns: Object.keys(columns),
  rows: records.map(record => Object.values(columns).map(cellOf => cellOf(record))),
});

/**
 * A long list takes seconds to write, so documents are written on another thread. Long ones have their own, so that nobody
 * waits for a receipt or a QR code meanwhile.
 */
const openThread = () => openWorker<DocumentJob, Uint8Array>(new URL('./document-worker.ts', import.meta.url));
const write = openThread();
const writeLong = openThread();

/** The thread for this content. A few long texts take as long as many rows. */
const writerFor = (content: unknown) => (JSON.stringify(content).length > 100_000 ? writeLong : write);

/** One document, or several in one file, each with page numbers of its own. */
export function pdf(given: Page | Page[]) {
  const pages = [given].flat();
  return writerFor(pages.map(page => ({ ...page, picture: undefined })))({ pdf: pages });
}

/** An .xlsx file with a sheet for each named table. */
export const spreadsheet = (sheets: Record<string, Table>) => writerFor(sheets)({ spreadsheet: sheets });

/** The same for the tables of a page. Each sheet is headed by the society, the title, the facts and the texts. */
export function pageSpreadsheet({ society, title, facts = {}, body = [] }: Page) {
  const tables = body.filter(part => 'columns' in part);
  const given = Object.entries(facts).flatMap(([name, cell]) => (show(cell) ? `${name}: ${show(cell)}` : []));
  const notes = body.flatMap(part => ('text' in part ? part.text : []));
  const sheets = tables.map((table, at) => {
    // A sheet's name must be unique, short and without most punctuation.
    const name = `${tables.length > 1 ? at + 1 : ''} ${table.title ?? title}`.replace(/[\\/?*[\]:'"&<>\s]/g, ' ');
    const heading = [society.name, table.title ? `${title}: ${table.title}` : title, given.join('; '), ...notes];
    return [printable(name.trim().slice(0, 31)) || 'Sheet', { ...table, heading }];
  });
  return spreadsheet(Object.fromEntries(sheets));
}

/** A PNG. */
export const qrPicture = (text: string) => write({ qr: text });

/** A PNG to hand on, which says in words what its QR code is for. */
export const qrCard = (card: QrCard) => write({ card });
