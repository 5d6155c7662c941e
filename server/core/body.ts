import { UploadedFile } from './files.ts';
import { Refusal } from './refusal.ts';

const max = 12 * 1024 * 1024;

/** The fields of a request, whichever of the three encodings the app sent them in. */
export async function readBody(request: Request): Promise<Record<string, unknown>> {
  const bytes = await readBytes(request);
  const type = request.headers.get('content-type') ?? '';
  try {
    if (type.startsWith('multipart/form-data')) {
      const form = await new Response(bytes, { headers: { 'content-type': type } }).formData();
      const parts = [...(form as unknown as Iterable<[string, string | File]>)];
      return fieldsOf(await Promise.all(parts.map(async ([name, value]) => [name, await part(value)] as const)));
    }
    const text = new TextDecoder().decode(bytes);
    if (type.startsWith('application/x-www-form-urlencoded')) return fieldsOf([...new URLSearchParams(text)]);
    const read: unknown = text ? JSON.parse(text) : {};
    if (read && typeof read === 'object' && !Array.isArray(read)) return read as Record<string, unknown>;
  } catch {
    // Told below.
  }
  throw new Refusal("The request can't be read.");
}

const part = async (value: string | File) =>
  typeof value === 'string' ? value : new UploadedFile(value.name, new Uint8Array(await value.arrayBuffer()));

/** A name that ends in "[]" stands for a list, one part an item. */
function fieldsOf(pairs: (readonly [string, unknown])[]) {
  const fields: Record<string, unknown> = Object.create(null);
  for (const [name, value] of pairs) {
    if (name.endsWith('[]')) ((fields[name.slice(0, -2)] ??= []) as unknown[]).push(value);
    else fields[name] = value;
  }
  return fields;
}

/** Reads on past the limit without keeping anything: a sender that is cut off in the middle never sees the answer. */
async function readBytes(request: Request): Promise<Uint8Array<ArrayBuffer>> {
  const parts: Uint8Array[] = [];
  let size = 0;
  for await (const chunk of request.body ?? []) {
    size += chunk.length;
    if (size <= max) parts.push(chunk);
    else parts.length = 0;
    if (size > 20 * max) break;
  }
  if (size > max) throw new Refusal('The file is too large: at most 12 MB.');
  return new Uint8Array(Buffer.concat(parts));
}
