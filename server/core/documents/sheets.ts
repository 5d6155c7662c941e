import { Refusal } from '../refusal.ts';
import { MB, UploadedFile } from './files.ts';
import { openWorker } from './worker.ts';

/** A thread of its own with tight limits, so that a hostile file holds up neither requests nor downloads. */
const read = openWorker<Uint8Array, string[][]>(new URL('./sheet-worker.ts', import.meta.url), {
  maxJobs: 5,
  timeout: 20_000,
  maxMegabytes: 256,
});

const oldExcelSignature = [0xd0, 0xcf, 0x11, 0xe0];

/** Whose sheet is being read. One at a time for each person, or a stranger's would keep everybody's out. */
const senders = new Set<number>();

/** The cells of an uploaded xlsx file's first sheet or of a csv file, as texts. The content decides which it is. */
export async function readSheetFile(upload: unknown, sender: number): Promise<string[][]> {
  if (!(upload instanceof UploadedFile)) throw new Refusal('Please choose a file.');
  const { bytes } = upload;
  if (bytes.length > 2 * MB) throw new Refusal('This file is too large: at most 2 MB.');
  if (oldExcelSignature.every((byte, at) => bytes[at] === byte))
    throw new Refusal("An xls file, or one with a password, can't be read. Please save it as xlsx or csv.");
  if (senders.has(sender)) throw new Refusal('Your last file is still being read. Please try again in a moment.');
  const reading = read(bytes);
  senders.add(sender);
  return reading
    .catch(error => {
      if (error instanceof RangeError) throw new Refusal('The sheet in this file is too large.');
      throw new Refusal("This file can't be read. Please fill in the downloaded sheet and save it as xlsx or csv.");
    })
    .finally(() => senders.delete(sender));
}
