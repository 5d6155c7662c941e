import { existsSync, mkdirSync, readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { SetupError } from '../settings.ts';
import { SchemaMismatch } from './migrate.ts';

export const databaseFile = process.env.DATABASE || join(import.meta.dirname, '../../../data/society.db');

/** SQLite's codes for a file that is busy, read-only, unreadable, damaged, on a full disk, missing, or no database. */
const fileErrors = [5, 8, 10, 11, 13, 14, 26];

/** What to print when a command has failed. Without a stack trace where the operator is the one to mend it. */
export function explain(error: unknown, file: string): unknown {
  if (error instanceof SetupError || error instanceof SchemaMismatch) return error.message;
  const { message, errcode = 0, syscall } = error as Error & { errcode?: number; syscall?: string };
  // The lower byte is the kind of error, the others say where it happened.
  if (!syscall && !fileErrors.includes(errcode & 255)) return error;
  return `${file} can't be used: ${message}. Please check that it is the server's database, copied or restored as OPERATING.md says, that it may be written, that no other program keeps it locked, and that its disk has room.`;
}

export function deleteDatabase(file: string) {
  for (const suffix of ['', '-wal', '-shm', '-journal']) rmSync(file + suffix, { force: true });
}

function isRunning(pid: number) {
  try {
    return process.kill(pid, 0);
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
}

/** A backup that was killed could not delete its own file, which is named after its process. */
function deleteUnfinished(folder: string) {
  for (const name of readdirSync(folder)) {
    const pid = Number(/\.(\d+)\.unfinished$/.exec(name)?.[1]);
    if (pid && (pid === process.pid || !isRunning(pid))) deleteDatabase(join(folder, name));
  }
}

/** Copies a database as it is at one moment, also while a server writes to it. A copy that fails leaves no file. */
export function backUp(file: string, copy: string) {
  if (!existsSync(file)) throw new SetupError(`There is no database at ${file}.`);
  if (existsSync(copy)) throw new SetupError(`${copy} exists already. Please name another file.`);
  mkdirSync(dirname(copy), { recursive: true });
  deleteUnfinished(dirname(copy));
  const unfinished = `${copy}.${process.pid}.unfinished`;
  const sqlite = new DatabaseSync(file, { timeout: 5000 });
  try {
    writeFileSync(unfinished, '', { mode: 0o600 });
    sqlite.prepare('vacuum into ?').run(unfinished);
    renameSync(unfinished, copy);
  } finally {
    sqlite.close();
    deleteDatabase(unfinished);
  }
}
