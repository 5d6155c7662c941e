import type { Upload } from '../../protocol/endpoint.ts';
import { fileName } from './file-names.ts';

/** Adds a file to a form. */
export async function appendFile(form: FormData, key: string, { uri, name, type }: Upload) {
  const content = await (await fetch(uri)).blob();
  form.append(key, new File([content], fileName(name, type), { type }));
}

/** Frees a picture's memory once the server has it. */
export function discardFile({ uri }: Upload) {
  URL.revokeObjectURL(uri);
}
