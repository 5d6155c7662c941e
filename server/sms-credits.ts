import { existsSync } from 'node:fs';
import { addCredits, remainingCredits } from './community/sms-records.ts';
import { databaseFile, explain } from './core/database/database-file.ts';
import { openServer } from './core/requests/server.ts';
import { SetupError } from './core/settings.ts';
import { Societies } from './core/society/records.ts';
import './features.ts';

/** The operator's command: gives the society with a joining code SMS credits, or takes some back with a negative count. */

function fail(message: string): never {
  throw new SetupError(message);
}

try {
  const [code, count = '0'] = process.argv.slice(2);
  if (!code || !/^-?\d{1,9}$/.test(count)) fail('Usage: npm run sms-credits -- <joining code> [credits to add]');
  if (!existsSync(databaseFile)) fail(`There is no database at ${databaseFile}.`);

  const { db, transaction } = openServer({ file: databaseFile, timeZone: process.env.TIME_ZONE || undefined });
  const society = db.find(Societies, { code }) ?? fail(`No society has the joining code ${code}.`);
  const added = Math.max(Number(count), -remainingCredits(db, society.id));
  if (added) transaction(work => addCredits(work, society, added));
  console.log(`${society.name} has ${remainingCredits(db, society.id)} SMS credits.`);
  db.close();
} catch (error) {
  console.error(explain(error, databaseFile));
  process.exit(1);
}
