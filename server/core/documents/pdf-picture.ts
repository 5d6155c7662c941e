import { inflateSync } from 'node:zlib';
import { MB } from './files.ts';

/** The library's opened picture, which its types don't name. Only a PNG has `image`, and `imgData`: its packed pixels. */
type Opened = {
  width: number;
  height: number;
  image?: { bits: number; interlaceMethod: number };
  imgData?: Uint8Array;
  obj?: { end: () => void };
};
type Opener = { openImage: (picture: Uint8Array) => Opened };

const maxPixels = 25_000_000;

/** The library reads a PNG's palette and texts number by number, so some megabytes of them would take hundreds. */
function checkChunks(picture: Uint8Array) {
  const bytes = Buffer.from(picture.buffer, picture.byteOffset, picture.length);
  if (bytes[0] !== 0x89) return;
  // After its end a cropped screenshot may still hold what was cut off.
  for (let at = 8, name = ''; name !== 'IEND';) {
    const size = bytes.readUInt32BE(at);
    name = bytes.toString('latin1', at + 4, at + 8);
    if (size > MB && name !== 'IDAT') throw new RangeError('The picture has odd parts.');
    at += size + 12;
  }
}

/** A PNG of some kilobytes can hold gigabytes, whatever size its head names, and the thread's limit counts no buffers. */
function checkSize({ width, height, image, imgData }: Opened) {
  if (!image || !imgData) return;
  if (width * height > maxPixels) throw new RangeError('The picture is too large.');
  const { bits, interlaceMethod } = image;
  // A head may claim 255 bits a colour. Interlaced pixels of less than a byte take seconds, and come out as noise.
  if (bits > 16 || (interlaceMethod && bits < 8)) throw new RangeError('The picture has odd pixels.');
  inflateSync(imgData, { maxOutputLength: 4 * maxPixels });
}

/**
 * Draws a PNG or JPEG at the right of a square. Uploads are checked by their first bytes only, so a damaged or huge one is
 * left out.
 */
export function drawPicture(doc: PDFKit.PDFDocument, picture: Uint8Array, x: number, y: number, side: number) {
  let opened: Opened | undefined;
  try {
    checkChunks(picture);
    opened = (doc as unknown as Opener).openImage(picture);
    checkSize(opened);
    doc.image(opened as never, x, y, { fit: [side, side], align: 'right' });
  } catch {
    // What was begun must end, or the library never finishes the document.
    opened?.obj?.end();
  }
}
