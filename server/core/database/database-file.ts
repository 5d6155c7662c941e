import { existsSync, mkdirSync, renameSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { SetupError } from '../settings.ts';

export const databaseFile = process.env.DATABASE || join(import.meta.dirname, '../../../data/society.db');

export function deleteDatabase(file: string) {
  for (const suffix of ['', '-wal', '-shm', '-journal']) rmSync(file + suffix, { force: true });
}

/** Copies a database as it is at one moment, also while a server writes to it. A copy that fails leaves no file. */
export function backUp(file: string, copy: string) {
  if (!existsSync(file)) throw new SetupError(`There is no database at ${file}.`);
  if (existsSync(copy)) throw new SetupError(`${copy} exists already. Please name another file.`);
  mkdirSync(dirname(copy), { recursive: true });
  const unfinished = `${copy}.${process.pid}.unfinished`;
  const sqlite = new DatabaseSync(file, { timeout: 5000 });
  try {
    sqlite.prepare('vacuum into ?').run(unfinished);
    renameSync(unfinished, copy);
  } finally {
    sqlite.close();
    deleteDatabase(unfinished);
  }
}
