import { sort, Unreachable } from '../common/answers.ts';

/** Fetches a file's content. What the server answers in place of a file is thrown as its refusal, never saved. */
export async function fetchFile(url: string): Promise<ArrayBuffer> {
  const answer = await fetch(url).catch(lost);
  const isFile = answer.ok && !/json|html/.test(answer.headers.get('content-type') ?? '');
  if (isFile) return answer.arrayBuffer().catch(lost);
  sort({ ...(await answer.json().catch(lost)), error: true });
  return lost();
}

function lost(): never {
  throw new Unreachable();
}
