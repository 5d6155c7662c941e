import { crc32, inflateRawSync, inflateSync } from 'node:zlib';
import { fonts } from './core/documents/fonts.ts';

/** Readers that let tests look inside the server's downloads, and a writer of uploads. */

/** The files inside a spreadsheet, by name. */
export function unzip(bytes: Uint8Array): Record<string, string> {
  const zip = Buffer.from(bytes);
  const files: Record<string, string> = {};
  for (let at = zip.indexOf('PK\x01\x02'); at >= 0; at = zip.indexOf('PK\x01\x02', at + 4)) {
    const name = zip.toString('utf8', at + 46, at + 46 + zip.readUInt16LE(at + 28));
    const start = zip.readUInt32LE(at + 42);
    const data = start + 30 + zip.readUInt16LE(start + 26) + zip.readUInt16LE(start + 28);
    files[name] = inflateRawSync(zip.subarray(data, data + zip.readUInt32LE(at + 20))).toString();
  }
  return files;
}

export type PdfText = { text: string; x: number; right: number; y: number; bold: boolean };
type PdfPage = { width: number; texts: PdfText[]; pictures: number };

/** The pages of a PDF with their texts as a reader shows them. */
export function readPdf(bytes: Uint8Array): PdfPage[] {
  const file = Buffer.from(bytes).toString('latin1');
  const objects = Object.fromEntries(
    [...file.matchAll(/^(\d+) 0 obj\n(.*?)^endobj/gms)].map(([, id, body]) => [id, body]),
  );
  const object = (id: string) => objects[id];
  const content = (id: string) =>
    inflateSync(Buffer.from(object(id).split(/^stream\n/m)[1], 'latin1')).toString('latin1');
  const linked = (body: string, key: string) => new RegExp(`/${key} (\\d+) 0 R`).exec(body)![1];

  const lettersOf = (font: string) => {
    const ranges = content(linked(font, 'ToUnicode')).matchAll(/^<(....)> <....> \[(.*)\]/gm);
    return Object.fromEntries(
      [...ranges].flatMap(([, first, letters]) =>
        // A ligature stands for several letters, with blanks between them.
        letters.split('> <').map((letter, at) => {
          const units = letter.match(/[\da-f]{4}/g)!.map(unit => parseInt(unit, 16));
          return [parseInt(first, 16) + at, String.fromCharCode(...units)];
        }),
      ),
    );
  };
  const letterTables: Record<string, Record<number, string>> = {};
  const writtenWith = (name: string, resources: string) => {
    const id = linked(resources, name);
    return { bold: object(id).includes('Bold'), letters: (letterTables[id] ??= lettersOf(object(id))) };
  };
  return Object.values(objects)
    .filter(body => body.includes('/Type /Page\n'))
    .map(page => {
      const resources = object(linked(page, 'Resources'));
      const drawn = content(linked(page, 'Contents'));
      const texts = [...drawn.matchAll(/1 0 0 1 (\S+) (\S+) Tm\n\/(\w+) (\S+) Tf\n\[(.*)\] TJ/g)];
      return {
        width: Number(/MediaBox \[0 0 (\S+)/.exec(page)![1]),
        pictures: [...drawn.matchAll(/ Do$/gm)].length,
        texts: texts.map(([, x, y, name, size, codes]) => {
          const { bold, letters } = writtenWith(name, resources);
          const text = [...codes.matchAll(/<(\w+)>/g)]
            .flatMap(([, run]) => run.match(/..../g)!.map(code => letters[parseInt(code, 16)]))
            .join('');
          const font = bold ? fonts.bold : fonts.regular;
          const width = (font.layout(text.trimEnd()).advanceWidth / font.unitsPerEm) * Number(size);
          return { text, x: Number(x), right: Number(x) + width, y: Number(y), bold };
        }),
      };
    });
}

/** Every text and number in a PDF or a spreadsheet, or the lines of any other file. */
export function readDocument(bytes: Uint8Array): string[] {
  const file = Buffer.from(bytes);
  const signature = file.toString('latin1', 0, 4);
  if (signature === '%PDF') return readPdf(bytes).flatMap(({ texts }) => texts.map(({ text }) => text));
  if (signature !== 'PK\x03\x04') return file.toString().split('\n');
  const parts = unzip(bytes);
  const texts = [...(parts['xl/sharedStrings.xml'] ?? '').matchAll(/<t(?: [^>]*)?>(.*?)<\/t>/gs)].map(
    ([, text]) => text,
  );
  const names = [...parts['xl/workbook.xml'].matchAll(/<sheet [^>]*name="(.*?)"/g)].map(([, name]) => name);
  const cells = Object.entries(parts)
    .filter(([name]) => name.startsWith('xl/worksheets/'))
    .flatMap(([, sheet]) => [...sheet.matchAll(/<c([^>]*)><v>(.*?)<\/v>/g)])
    .map(([, kind, value]) => (kind.includes('t="s"') ? texts[Number(value)] : value));
  return [...names, ...cells];
}

/** A transparent PNG with these packed pixels. */
export function png(width: number, height: number, pixels: Uint8Array) {
  const chunk = (name: string, content: Uint8Array) => {
    const [length, body, checksum] = [Buffer.alloc(4), Buffer.concat([Buffer.from(name), content]), Buffer.alloc(4)];
    length.writeUInt32BE(content.length);
    checksum.writeUInt32BE(crc32(body));
    return Buffer.concat([length, body, checksum]);
  };
  const head = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, 8, 6, 0, 0, 0]);
  head.writeUInt32BE(width);
  head.writeUInt32BE(height, 4);
  const signature = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1');
  return Buffer.concat([signature, chunk('IHDR', head), chunk('IDAT', pixels), chunk('IEND', Buffer.alloc(0))]);
}
