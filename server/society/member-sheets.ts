/*
 * Builds the spreadsheets of members and vehicles that the committee downloads. The request is
 * sorted first: `download` set to `vehicle` answers with that table alone, `members` demands the
 * right to it, and leaving it out gives as much as the caller's rights allow. A table comes from
 * rows of the database and a set of columns, where each key is a heading and each function gives
 * the cell. Both queries belong to one society, are narrowed by `andInOwnWing` and are sorted by
 * the place of the unit in the building.
 */
import { mobileNumber } from '../../protocol/mobile-numbers.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { DOWNLOAD_MEMBER_URL, memberType } from '../../protocol/society/members.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { sql, when } from '../core/database/sql.ts';
import { spreadsheet, tableOf, type Cell } from '../core/documents/documents.ts';
import { answerDownload, type MemberCall } from '../core/requests/answer.ts';
import { choice } from '../core/requests/read.ts';
import { checkRight, isDenied } from '../core/requests/rights.ts';
import { memberTypeOf } from '../core/society/layout.ts';
import { andInOwnWing, isActiveResident } from '../core/society/occupancy.ts';
import type { Membership } from '../core/society/records.ts';
import { joinVehicleOwner, vehicleTypeOf } from '../security/vehicle-records.ts';

/** The sheets, by the request's `type`. */
const downloads: Record<string, { name: string; type?: number }> = {
  owner: { name: 'Owners', type: memberType.owner },
  rent: { name: 'Tenants', type: memberType.tenant },
  all: { name: 'Members' },
};
/**
 * No number gives an empty cell instead of a lone country code. A number that `mobileNumber`
 * returns nothing for is printed as it is stored.
 */
const numberOf = (code: string, number: string) => number && `+${code} ${mobileNumber(number, code) ?? number}`;

/**
 * The label and the area come from the joined tables, not from the membership.
 */
type Row = Membership & { flat_number: string; sq_feet: number };
type Columns = Record<string, (member: Row) => Cell>;

/**
 * These columns go to everybody who gets the sheet, also to those who may only download vehicles.
 */
const names: Columns = {
  Unit: ({ flat_number }) => flat_number,
  Type: ({ unit_status_id }) => memberTypeOf(unit_status_id).name,
  'First Name': ({ first_name }) => first_name,
  'Last Name': ({ last_name }) => last_name,
};
/**
 * Contact and billing data, which need the right to download members. An area of 0 is shown as an
 * empty cell.
 */
const details: Columns = {
  'Mobile Number': ({ country_code_1, contact }) => numberOf(country_code_1, contact),
  'Mobile Number 2': ({ country_code_2, contact2 }) => numberOf(country_code_2, contact2),
  Email: ({ email }) => email,
  Adults: ({ member_count }) => member_count,
  Children: ({ child_member_count }) => child_member_count,
  Address: ({ address }) => address,
  'Business Type': ({ business_type }) => business_type,
  Work: ({ work }) => work,
  'Billing Name': ({ billing_name }) => billing_name,
  'Billing Email': ({ billing_email }) => billing_email,
  'Billing Mobile Number': ({ country_code_billing, billing_mobile }) => numberOf(country_code_billing, billing_mobile),
  'Billing Address': ({ billing_address }) => billing_address,
  'Square Feet': ({ sq_feet }) => sq_feet || '',
  'GST Number': ({ gst_number }) => gst_number,
  'Last Login': ({ last_login }) => ({ date: last_login }),
};

type VehicleRow = Record<
  'flat_number' | 'name' | 'number' | 'sticker_number' | 'parking_allotment' | 'note',
  string
> & { vt_id: number };

/**
 * Used for the sheet on its own and for the one beside the members. It checks no right, so each
 * caller has to do that first.
 */
function vehicleTable({ db, society, member }: Pick<MemberCall, 'society' | 'member'> & { db: ReadOnlyDatabase }) {
  const vehicles = db.all<VehicleRow>`
    select wings.name || ' ' || units.number as flat_number, concat_ws(' ', owner.first_name, owner.last_name) as name,
      vehicles.number, vt_id, sticker_number, parking_allotment, note
    from vehicles join units on units.id = vehicles.unit_id join wings on wings.id = wing_id
    ${joinVehicleOwner}
    where vehicles.society_id = ${society.id} ${andInOwnWing(member)}
    order by wing_id, floor, position, vehicles.id`;
  return tableOf(vehicles, {
    Unit: ({ flat_number }) => flat_number,
    Name: ({ name }) => name,
    Type: ({ vt_id }) => vehicleTypeOf(vt_id).name,
    'Vehicle Number': ({ number }) => number,
    'Sticker Number': ({ sticker_number }) => sticker_number,
    'Parking Allotment': ({ parking_allotment }) => parking_allotment,
    Note: ({ note }) => note,
  });
}

/**
 * Either right opens the download; the branches below check which one it is.
 */
const rights = { permission: [adminMay.downloadMembers, adminMay.downloadVehicles] };

/**
 * The registers of members and of vehicles send `download` and `type`. The statistics screen sends neither and gets both
 * sheets, as far as the caller may: those who may only download vehicles get the members' names and units, no details.
 */
answerDownload('admin', DOWNLOAD_MEMBER_URL, rights, call => {
  const { body, db, society, member } = call;
  if (body.download === 'vehicle') {
    checkRight(call, adminMay.downloadVehicles);
    return { name: 'Vehicles.xlsx', bytes: spreadsheet({ Vehicles: vehicleTable(call) }) };
  }
  if (body.download !== undefined) {
    // `vehicle` has been dealt with above, so anything but `members` is refused here.
    choice(body.download, ['members'], 'Download');
    checkRight(call, adminMay.downloadMembers);
  }
  // The name must be one of the object's own keys before it is looked up. Otherwise `constructor`
  // would find something that every object inherits. No `type` means all members, whose filter is
  // 0.
  const { name, type = 0 } = downloads[choice(body.type ?? 'all', Object.keys(downloads), 'Members')];
  // With 0 as the type, `when` leaves the condition out, so owners and tenants both come. Sorting
  // by type last puts the owner of a unit before its tenant.
  const members = db.all<Row>`
    select memberships.*, sq_feet, wings.name || ' ' || units.number as flat_number
    from memberships join units on units.id = unit_id join wings on wings.id = wing_id
    where memberships.society_id = ${society.id} and ${isActiveResident}
      ${when(type, sql`and unit_status_id = ${type}`)} ${andInOwnWing(member)}
    order by wing_id, floor, position, unit_status_id`;
  // A missing right narrows the columns here instead of refusing. Whoever asked for `members` by
  // name has passed the check above and gets the details.
  const columns = isDenied(db, member, adminMay.downloadMembers) ? names : { ...names, ...details };
  // The second sheet is added only if the request named no `download`; asking for members alone
  // never brings the vehicles along.
  const withVehicles = body.download === undefined && !isDenied(db, member, adminMay.downloadVehicles);
  // Spreading `false` adds nothing, so without that right the file has a single sheet, called
  // Owners, Tenants or Members.
  const sheets = { [name]: tableOf(members, columns), ...(withVehicles && { Vehicles: vehicleTable(call) }) };
  return { name: `${name}.xlsx`, bytes: spreadsheet(sheets) };
});
