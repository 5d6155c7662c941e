import { benchAnnouncements } from './bench/announcements.ts';
import { benchApp } from './bench/app.ts';
import { benchCollection } from './bench/collection.ts';
import { benchGeneratedBills } from './bench/generated-bills.ts';
import { benchNewBill } from './bench/new-bill.ts';
import { benchReports } from './bench/reports.ts';
import { benchServer } from './bench/server.ts';
import { results } from './bench/shared.ts';
import { benchTickets } from './bench/tickets.ts';
import { benchVisitors } from './bench/visitors.ts';
import { benchVehicles } from './bench/vehicles.ts';

/** Measures what must stay quick, each against its budget. With "app" or "server" as its argument, only that part. */
const [only] = process.argv.slice(2);
if (only !== 'app') await benchServer();
if (only !== 'app') await benchAnnouncements();
if (only !== 'app') await benchVisitors();
if (only !== 'app') await benchVehicles();
if (only !== 'app') await benchTickets();
if (only !== 'app') await benchCollection();
if (only !== 'app') await benchNewBill();
if (only !== 'app') await benchGeneratedBills();
if (only !== 'app') await benchReports();
if (only !== 'server') await benchApp();
console.table(results);
