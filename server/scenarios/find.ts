import { globSync } from 'node:fs';
import { join } from 'node:path';

/** Imports the features' files with this ending, such as "demo.ts", in the order of their paths. */
export async function importFeatureFiles<Module>(ending: string) {
  const files = globSync(`*/**/*.${ending}`, { cwd: join(import.meta.dirname, '..') });
  const modules: Module[] = [];
  for (const file of files.toSorted()) modules.push(await import(`../${file.replaceAll('\\', '/')}`));
  return modules;
}
