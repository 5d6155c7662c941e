import { globSync } from 'node:fs';
import { enableCompileCache, flushCompileCache } from 'node:module';
import { join } from 'node:path';

// Compiling the features is half of a start. Where the folder can't be written, Node does without it.
enableCompileCache(join(import.meta.dirname, '../dist/compiled'));

/**
 * Loads every feature: each file in an area's folder declares its own tables, jobs and handlers. Files with a second
 * ending, such as "gates.test.ts", are not part of the running server.
 */
const files = globSync('*/**/*.ts', {
  cwd: import.meta.dirname,
  exclude: ['core/**', 'scenarios/**', 'sweeps/**', '**/*.*.ts'],
});
for (const file of files.toSorted()) await import(`./${file.replaceAll('\\', '/')}`);
flushCompileCache();
