import { resolve } from 'node:path';
import { backUp, databaseFile } from './core/database/database-file.ts';
import { SetupError } from './core/settings.ts';

const time = new Date().toISOString().replace(/:|\.\d+/g, '');
const copy = resolve(process.argv[2] ?? `${databaseFile.replace(/\.db$/, '')}.${time}.db`);

try {
  backUp(databaseFile, copy);
  console.log(`The backup is at ${copy}`);
} catch (error) {
  console.error(error instanceof SetupError ? error.message : error);
  process.exitCode = 1;
}
