import { throwIfRefused, Unreachable } from '../common/requests/responses.ts';

/** Fetches a file. An error response in its place is thrown as a refusal, so that it is never saved. */
export async function fetchFile(url: string) {
  const response = await fetch(url).catch(unreachable);
  const type = response.headers.get('content-type') ?? '';
  if (response.ok && !/json|html/.test(type))
    return { content: await response.arrayBuffer().catch(unreachable), type, name: nameIn(response.headers) };
  throwIfRefused({ ...(await response.json().catch(unreachable)), error: true });
  return unreachable();
}

function nameIn(headers: Headers) {
  const [, encoded, plain = ''] =
    /filename\*=UTF-8''([^;]+)|filename="?([^";]+)/i.exec(headers.get('content-disposition') ?? '') ?? [];
  return encoded ? decodeURIComponent(encoded) : plain;
}

function unreachable(): never {
  throw new Unreachable();
}
