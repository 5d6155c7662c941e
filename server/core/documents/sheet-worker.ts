import { parentPort } from 'node:worker_threads';
import { inflateRawSync } from 'node:zlib';
import { parse } from 'csv-parse/sync';
import { readSheet } from 'read-excel-file/node';
import type { Outcome } from './worker.ts';

const maxRows = 20_000;
const maxColumns = 30;
const maxCellLength = 200;
const maxUnpacked = 30 * 1024 * 1024;
const zipEntry = 'PK\x03\x04';
/** Where an archive's head of a file has these. Its name, its extra fields and its content follow. */
const head = { method: 8, size: 22, nameLength: 26, extraLength: 28, end: 30 };

/** Some programs write even small sizes with 8 bytes, in an extra field of the kind 1. */
function declaredSize(zip: Buffer, at: number, start: number) {
  const size = zip.readUInt32LE(at + head.size);
  if (size < 0xffffffff) return size;
  let extra = at + head.end + zip.readUInt16LE(at + head.nameLength);
  while (extra < start) {
    const kind = zip.readUInt16LE(extra);
    const length = zip.readUInt16LE(extra + 2);
    if (kind === 1) return Number(zip.readBigUInt64LE(extra + 4));
    extra += 4 + length;
  }
  return size;
}

/**
 * The thread's memory limit does not count buffers. The size that an archive declares for a file may be a lie, but the
 * reader reserves it. It also inflates whatever is packed, by any method.
 */
function checkUnpackedSize(zip: Buffer) {
  let left = maxUnpacked;
  for (let at = 0; at >= 0; at = zip.indexOf(zipEntry, at + 4)) {
    const isPacked = zip.readUInt16LE(at + head.method) !== 0;
    const start = at + head.end + zip.readUInt16LE(at + head.nameLength) + zip.readUInt16LE(at + head.extraLength);
    const unpacked = isPacked ? inflateRawSync(zip.subarray(start), { maxOutputLength: left }).length : 0;
    left -= Math.max(declaredSize(zip, at, start), unpacked);
    if (left < 0) throw new RangeError('The archive unpacks to too much.');
  }
}

/** "12,5" is a decimal; "1,250" could as well be a thousand, and is left for the caller to refuse. */
const withDecimalPoint = (cell: string) => cell.replace(/^(\d+),(\d{1,2})$/, '$1.$2');

/** Spreadsheet programs separate by comma, semicolon or tab, depending on the country. */
function readCsv(file: Buffer): unknown[][] {
  const start = file.toString('latin1', 0, 2000);
  const [delimiter] = [',', ';', '\t'].toSorted((one, other) => start.split(other).length - start.split(one).length);
  const lenient = { bom: true, relax_column_count: true, relax_quotes: true, record_delimiter: ['\r\n', '\n', '\r'] };
  const rows = parse(file, { ...lenient, delimiter, max_record_size: 10_000, to: maxRows + 1 });
  return rows.map(row => row.map(withDecimalPoint));
}

async function read(bytes: Uint8Array) {
  const file = Buffer.from(bytes);
  const isZip = file.toString('latin1', 0, 4) === zipEntry;
  if (isZip) checkUnpackedSize(file);
  const rows = isZip ? await readSheet(file) : readCsv(file);
  if (rows.length > maxRows) throw new RangeError('Too many rows.');
  return rows.map(row =>
    row.slice(0, maxColumns).map(cell =>
      String(cell ?? '')
        .trim()
        .slice(0, maxCellLength),
    ),
  );
}

const reply = (outcome: Outcome<string[][]>) => parentPort!.postMessage(outcome);
parentPort!.on('message', (bytes: Uint8Array) =>
  read(bytes).then(
    result => reply({ result }),
    error => reply({ error }),
  ),
);
