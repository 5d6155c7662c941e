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

/** Gives the records to the household that has their unit now and `mayBeTheirs`. The rest is the committee's alone. */
function assign(db: Database, table: Table, column: Fragment, mayBeTheirs: Fragment, order: Fragment) {
  const name = nameOf(table);
  db.run`
    update ${name} set ${column} = (
      select id from memberships
      where (unit_id = ${name}.unit_id or id = (select membership_id from extra_units where unit_id = ${name}.unit_id))
        and ${isActiveResident} and ${mayBeTheirs}
      order by ${order} limit 1)
    where unit_id is not null`;
}

/** Members of the unit who were there already when a record was made, and units that nobody has left since. */
const since = (table: Table) => ({
  wasThere: sql`memberships.created_at <= ${nameOf(table)}.created_at`,
  nobodyHasLeft: sql`not exists (
    select 1 from past_members
    where past_members.unit_id = ${nameOf(table)}.unit_id and end_date >= date(${nameOf(table)}.created_at))`,
});

migration('2026-12-27 households', {
  run(db) {
    const tenantFirst = sql`${isTenant} desc`;
    // The register shows a unit's vehicles to everybody, so whoever lives there now may as well keep them up to date.
    assign(db, Vehicles, sql`resident_id`, sql`true`, tenantFirst);
    const { wasThere, nobodyHasLeft } = since(Bookings);
    assign(db, Bookings, sql`resident_id`, nobodyHasLeft, sql`${wasThere} desc, ${tenantFirst}`);
    // Payments and invoices name somebody, so a landlord keeps theirs although tenants have left since.
    for (const table of [Invoices, Vouchers]) {
      const { wasThere, nobodyHasLeft } = since(table);
      const isTheirs = sql`payer_name = ${billedAs} and (${wasThere} or ${nobodyHasLeft})`;
      assign(db, table, sql`payer_id`, isTheirs, sql`${wasThere} desc, ${tenantFirst}`);
    }
  },
});
