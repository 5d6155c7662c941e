import type { Encoding } from '../../../protocol/endpoint.ts';
import { kB, MB, UploadedFile } from '../documents/files.ts';
import { isReservedName, parseJson } from '../json.ts';
import { Refusal } from '../refusal.ts';
import { openReceiver } from './receive.ts';

export type Body = Record<string, unknown>;

/** `bytes` and `values` bound the fields. A file's content counts as `fileBytes` alone. */
type Limits = { bytes: number; values: number; fileBytes: number };

const fieldLimits = {
  tiny: { bytes: 16 * kB, values: 200 },
  normal: { bytes: 256 * kB, values: 12_000 },
  large: { bytes: 2 * MB, values: 100_000 },
};
const maxUpload = 12 * MB;

/** What an address accepts. One that needs no login accepts very little, and no files. */
export type Accepted = { as: Encoding; alsoAs?: Encoding; large?: boolean; tiny?: boolean };

function limitsOf({ as, large, tiny }: Accepted, encoding?: Encoding): Limits {
  if (tiny) return { ...fieldLimits.tiny, fileBytes: 0 };
  if (encoding !== as) return { ...fieldLimits.normal, fileBytes: 0 };
  return { ...fieldLimits[large ? 'large' : 'normal'], fileBytes: as === 'multipart' ? maxUpload : 0 };
}

const mediaTypes: Record<Encoding, string> = {
  json: 'application/json',
  form: 'application/x-www-form-urlencoded',
  multipart: 'multipart/form-data',
};

const unreadable = () => new Refusal("The request can't be read.");
const tooLarge = () => new Refusal('The request is too large.');
const fileTooLarge = () => new Refusal(`The file is too large: at most ${maxUpload / MB} MB.`);

/** Returns the function that reads a request's fields, in any of the three encodings unless `strictEncoding` is set. */
export function openBodyReader({ strictEncoding = false }) {
  const receive = openReceiver();

  return async function readBody(request: Request, sender: string, accepted: Accepted): Promise<Body> {
    const type = request.headers.get('content-type') ?? '';
    const encoding = (Object.keys(mediaTypes) as Encoding[]).find(name => type.startsWith(mediaTypes[name]));
    const limits = limitsOf(accepted, encoding);
    const bytes = await receive(request, sender, limits.bytes + limits.fileBytes);
    if (!bytes) throw limits.fileBytes ? fileTooLarge() : tooLarge();
    if (strictEncoding && !(encoding && [accepted.as, accepted.alsoAs].includes(encoding)))
      throw new Refusal(`This address takes ${mediaTypes[accepted.as]}, not "${type}".`);

    if (encoding === 'multipart') return fieldsOf(partsOf(bytes, type, limits));
    const text = new TextDecoder().decode(bytes);
    if (encoding === 'form') {
      if (text.split('&', limits.values + 1).length > limits.values) throw tooLarge();
      return fieldsOf(new URLSearchParams(text));
    }
    const fields = parseJson(text || '{}', 'The request', limits.values);
    if (!fields || typeof fields !== 'object' || Array.isArray(fields)) throw unreadable();
    return fields as Body;
  };
}

/** A name that ends in "[]" stands for a list, with one field for each item. */
function fieldsOf(pairs: Iterable<[string, unknown]>): Body {
  const fields: Body = {};
  for (const [sentName, value] of pairs) {
    const name = sentName.replace(/\[\]$/, '');
    if (isReservedName(name)) throw unreadable();
    if (name === sentName) {
      fields[name] = value;
      continue;
    }
    const list = (fields[name] ??= []);
    if (!Array.isArray(list)) throw unreadable();
    list.push(value);
  }
  return fields;
}

/** The runtime's own parser can't be limited, and blocks the server for up to a second on a crafted body. */
function* partsOf(bytes: Buffer, type: string, limits: Limits): Iterable<[string, string | UploadedFile]> {
  const boundary = parameterOf(type, 'boundary');
  if (!boundary || boundary.length > 200) throw unreadable();
  const find = (text: string, from: number) => {
    const found = bytes.indexOf(text, from);
    if (found < 0) throw unreadable();
    return found;
  };

  let count = 0;
  let fieldBytes = 0;
  let fileBytes = 0;
  let at = find(`--${boundary}`, 0) + boundary.length + 2;
  while (bytes.toString('latin1', at, at + 2) !== '--') {
    const start = find('\r\n\r\n', at) + 4;
    const end = find(`\r\n--${boundary}`, start - 2);
    if (start - at > 4 * kB) throw unreadable();
    const head = bytes.toString('utf8', at, start);
    const [disposition = ''] = /^content-disposition:.*/im.exec(head) ?? [];
    const name = parameterOf(disposition, 'name');
    // An app that sends a stored picture again has no name for it.
    const filename = parameterOf(disposition, 'filename') ?? (/^content-type: *image\//im.test(head) ? '' : undefined);
    if (name === undefined) throw unreadable();

    const content = bytes.subarray(start, end);
    const isFile = filename !== undefined;
    count++;
    fieldBytes += start - at;
    if (isFile) fileBytes += content.length;
    else fieldBytes += content.length;
    if (count > limits.values || fieldBytes > limits.bytes) throw tooLarge();
    if (fileBytes > maxUpload) throw fileTooLarge();
    yield [name, isFile ? new UploadedFile(decodedName(filename), content) : content.toString()];
    at = end + boundary.length + 4;
  }
}

/** Phones percent-encode a file's name and browsers don't. A name that encoding can't have produced stays as it is. */
function decodedName(name: string) {
  try {
    const decoded = decodeURIComponent(name);
    return encodeURIComponent(decoded) === name ? decoded : name;
  } catch {
    return name;
  }
}

/** The value of `; name="value"` or `; name=value` in a header. */
function parameterOf(header: string, name: string): string | undefined {
  for (const [, key, quoted, bare] of header.matchAll(/; *([\w*]+)=(?:"([^"]*)"|([^;\s]*))/g))
    if (key.toLowerCase() === name) return quoted ?? bare;
}
