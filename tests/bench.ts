import { benchAnnouncements } from './bench/announcements.ts';
import { benchCollection } from './bench/collection.ts';
import { benchGeneratedBills } from './bench/generated-bills.ts';
import { benchGrowth } from './bench/growth.ts';
import { benchLongLists } from './bench/long-lists.ts';
import { benchNewBill } from './bench/new-bill.ts';
import { benchEntering, benchFirstScreen } from './bench/opening.ts';
import { benchReports } from './bench/reports.ts';
import { benchServer } from './bench/server.ts';
import { missed } from './bench/shared.ts';
import { benchTickets } from './bench/tickets.ts';
import { benchVehicles } from './bench/vehicles.ts';
import { benchDoorbell, benchVisitors } from './bench/visitors.ts';
import { benchWings } from './bench/wings.ts';

/** Measures what must stay quick, each against its budget. Name parts as arguments to run only those. */
const parts: Record<string, () => Promise<void>> = {
  'first-screen': benchFirstScreen,
  entering: benchEntering,
  wings: benchWings,
  'long-lists': benchLongLists,
  doorbell: benchDoorbell,
  server: benchServer,
  visitors: benchVisitors,
  vehicles: benchVehicles,
  tickets: benchTickets,
  announcements: benchAnnouncements,
  'new-bill': benchNewBill,
  'generated-bills': benchGeneratedBills,
  collection: benchCollection,
  reports: benchReports,
  growth: benchGrowth,
};

const named = process.argv.slice(2);
if (named.some(name => !Object.hasOwn(parts, name))) {
  console.error(`The parts are: ${Object.keys(parts).join(', ')}.`);
  process.exit(1);
}
for (const name of named.length ? named : Object.keys(parts)) {
  console.log(`\n${name}`);
  await parts[name]();
}
console.log(`\nBudgets missed: ${missed.length}. This took ${Math.round(process.uptime())} s.`);
if (missed.length) process.exitCode = 1;
