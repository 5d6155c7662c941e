import { inflateSync } from 'node:zlib';

/** The library's opened picture, which its types don't name. Only a PNG has `imgData`: its pixels, still packed. */
type Opened = { width: number; height: number; imgData?: Uint8Array; obj?: { end: () => void } };
type Opener = { openImage: (picture: Uint8Array) => Opened };

const maxPixels = 25_000_000;

/** A PNG of some kilobytes can hold gigabytes, whatever size its head names, and the thread's limit counts no buffers. */
function checkSize({ width, height, imgData }: Opened) {
  if (!imgData) return;
  if (width * height > maxPixels) throw new RangeError('The picture is too large.');
  inflateSync(imgData, { maxOutputLength: 4 * maxPixels });
}

/**
 * Draws a PNG or JPEG at the right of a square. Uploads are checked by their first bytes only, so a damaged or huge one is
 * left out.
 */
export function drawPicture(doc: PDFKit.PDFDocument, picture: Uint8Array, x: number, y: number, side: number) {
  let opened: Opened | undefined;
  try {
    opened = (doc as unknown as Opener).openImage(picture);
    checkSize(opened);
    doc.image(opened as never, x, y, { fit: [side, side], align: 'right' });
  } catch {
    // What was begun must end, or the library never finishes the document.
    opened?.obj?.end();
  }
}
