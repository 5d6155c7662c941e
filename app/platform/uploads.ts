import { File } from 'expo-file-system';
import type { Upload } from '../../protocol/endpoint.ts';
import { fileName } from './file-names.ts';

/** Adds a file to a form. Expo's fetch needs a part with `name`, `type` and `bytes()`; it refuses one with a `uri`. */
export async function appendFile(form: FormData, key: string, { uri, name, type }: Upload) {
  const part = { name: fileName(name, type), type, bytes: () => new File(uri).bytes() };
  form.append(key, part as unknown as Blob);
}

/** Removes a picture from the phone once the server has it. */
export function discardFile({ uri }: Upload) {
  const file = new File(uri);
  if (file.exists) file.delete();
}
