import type { Database } from '../core/database/database.ts';
import { migration, type Table } from '../core/database/schema.ts';
import { nameOf, sql, type Fragment } from '../core/database/sql.ts';
import { isActiveResident, isTenant } from '../core/society/occupancy.ts';
import { Bookings } from '../facilities/booking-records.ts';
import { Invoices, Vouchers } from '../money/tables.ts';
import { Vehicles } from '../security/vehicle-records.ts';

/** Databases from before 2027 know whose unit a record is about, but not whose it is. */

/** Everybody's name on bills, as `billingName` writes it. */
const billedAs = sql`coalesce(nullif(billing_name, ''), trim(first_name || ' ' || last_name))`;

/**
 * Gives the records to the household that has their unit now, unless somebody has left that unit since the day `made`. What
 * stays without a household is the committee's alone.
 */
function assign(db: Database, table: Table, column: Fragment, made: Fragment, isTheirs = sql`true`) {
  const name = nameOf(table);
  db.run`
    update ${name} set ${column} = (
      select id from memberships
      where (unit_id = ${name}.unit_id or id = (select membership_id from extra_units where unit_id = ${name}.unit_id))
        and ${isActiveResident} and ${isTheirs}
      order by ${isTenant} desc limit 1)
    where unit_id is not null and not exists (
      select 1 from past_members where past_members.unit_id = ${name}.unit_id and end_date >= date(${made}))`;
}

migration('2026-12-27 households', {
  run(db) {
    const [resident_id, payer_id] = [sql`resident_id`, sql`payer_id`];
    assign(db, Bookings, resident_id, sql`created_at`);
    // The register shows a unit's vehicles to everybody, so whoever lives there now may as well keep them up to date.
    assign(db, Vehicles, resident_id, sql`'9999-12-31'`);
    for (const table of [Invoices, Vouchers])
      assign(db, table, payer_id, sql`created_at`, sql`${nameOf(table)}.payer_name = ${billedAs}`);
  },
});
