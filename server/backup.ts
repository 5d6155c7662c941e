import { resolve } from 'node:path';
import { backUp, databaseFile, explain } from './core/database/database-file.ts';

const time = new Date().toISOString().replace(/:|\.\d+/g, '');
const copy = resolve(process.argv[2] ?? `${databaseFile.replace(/\.db$/, '')}.${time}.db`);

try {
  backUp(databaseFile, copy);
  console.log(`The backup of ${resolve(databaseFile)} is at ${copy}`);
} catch (error) {
  console.error(explain(error, `${databaseFile} or ${copy}`));
  process.exitCode = 1;
}
