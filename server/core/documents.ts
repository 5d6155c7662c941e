import type { Cell, Page, Table } from './document-content.ts';
import type { DocumentJob } from './document-worker.ts';
import { openWorker } from './worker.ts';

export type { Cell, Page, Table };

/** The table of some records: each column's title with the function that gives its cell. */
export const tableOf = <Row>(records: readonly Row[], columns: Record<string, (record: Row) => Cell>): Table => ({
  columns: Object.keys(columns),
  rows: records.map(record => Object.values(columns).map(cellOf => cellOf(record))),
});

/** A long list takes seconds to write, so documents are written on another thread. */
const write = openWorker<DocumentJob, Uint8Array>(new URL('./document-worker.ts', import.meta.url));

/** One document, or several in one file, each with page numbers of its own. */
export const pdf = (pages: Page | Page[]) => write({ pdf: [pages].flat() });

/** An .xlsx file with a sheet for each named table. */
export const spreadsheet = (sheets: Record<string, Table>) => write({ spreadsheet: sheets });

/** A PNG. */
export const qrPicture = (text: string) => write({ qr: text });
