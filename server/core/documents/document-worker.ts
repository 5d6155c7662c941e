import { parentPort } from 'node:worker_threads';
import type { Page, Table } from './document-content.ts';
import type { QrCard } from './qr-card.ts';
import type { Outcome } from './worker.ts';

export type DocumentJob = { pdf: Page[] } | { spreadsheet: Record<string, Table> } | { qr: string } | { card: QrCard };

/** Each library is loaded by the first job that needs it. */
async function write(job: DocumentJob): Promise<Uint8Array> {
  if ('pdf' in job) return (await import('./pdf.ts')).writePdf(job.pdf);
  if ('spreadsheet' in job) return (await import('./spreadsheet.ts')).writeSpreadsheet(job.spreadsheet);
  if ('card' in job) return (await import('./qr-card.ts')).drawQrCard(job.card);
  return (await import('qrcode')).toBuffer(job.qr, { width: 480 });
}

const reply = (outcome: Outcome<Uint8Array>) => parentPort!.postMessage(outcome);
parentPort!.on('message', (job: DocumentJob) =>
  write(job).then(
    result => reply({ result }),
    error => reply({ error }),
  ),
);
