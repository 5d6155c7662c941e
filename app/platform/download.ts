import { throwIfRefused, Unreachable } from '../common/responses.ts';

/** Fetches a file. What the server answers in place of one is thrown as its refusal, never saved. */
export async function fetchFile(url: string) {
  const response = await fetch(url).catch(lost);
  const type = response.headers.get('content-type') ?? '';
  if (response.ok && !/json|html/.test(type))
    return { content: await response.arrayBuffer().catch(lost), type, name: nameIn(response.headers) };
  throwIfRefused({ ...(await response.json().catch(lost)), error: true });
  return lost();
}

function nameIn(headers: Headers) {
  const [, encoded, plain = ''] =
    /filename\*=UTF-8''([^;]+)|filename="?([^";]+)/i.exec(headers.get('content-disposition') ?? '') ?? [];
  return encoded ? decodeURIComponent(encoded) : plain;
}

function lost(): never {
  throw new Unreachable();
}
