import { adminMay } from '../../protocol/permissions.ts';
import {
  DAILY_HELPER_DOWNLOAD_PDF_URL,
  DAILY_HELPER_USER_LIST_URL,
  type DailyHelper,
} from '../../protocol/security/staff.ts';
import { fullName, phoneNumber } from '../../protocol/values.ts';
import { sql, when } from '../core/database/sql.ts';
import { pdf, tableOf } from '../core/documents/documents.ts';
import { answer, answerDownload, type MemberCall } from '../core/requests/answer.ts';
import { serviceNames } from './staff-records.ts';

const eachOnce = (list: string) => [...new Set(list.split(','))].filter(Boolean).join();

/** Each helper once, under the name of their oldest link, with the services and units of all their links. */
const helpersOf = ({ db, society, member: { permission_wing_id } }: MemberCall) =>
  db.all<DailyHelper>`
    select min(staff_links.id) as id, first_name, last_name, image,
      (select country_code_1 from memberships where id = membership_id) as country_code_1,
      (select contact from memberships where id = membership_id) as contact,
      group_concat(designation_id) as designation_id,
      group_concat(wings.name || ' ' || number, ',' order by wing_id, floor, position) as flat_number
    from staff_links join units on units.id = unit_id join wings on wings.id = wing_id
    where staff_links.society_id = ${society.id} and kind = 'helper'
      ${when(permission_wing_id, sql`and wing_id = ${permission_wing_id}`)}
    group by membership_id order by first_name collate nocase, last_name, id`.map(helper => {
    const designation_id = eachOnce(helper.designation_id);
    // Landlord and tenant of a unit may have the same helper.
    const flat_number = eachOnce(helper.flat_number);
    return { ...helper, designation_id, flat_number, designation_name: serviceNames(designation_id) };
  });

const rights = { permission: adminMay.seeGates };
const message = 'No resident has added a daily helper yet.';

answer('admin', DAILY_HELPER_USER_LIST_URL, rights, call => {
  const users = helpersOf(call);
  return { data: { total: users.length, users, message } };
});

const spaced = (names: string) => names.replaceAll(',', ', ');

answerDownload('admin', DAILY_HELPER_DOWNLOAD_PDF_URL, rights, call => {
  const table = tableOf(helpersOf(call), {
    Name: fullName,
    'Mobile Number': ({ contact, country_code_1 }) => phoneNumber(contact, country_code_1),
    Services: ({ designation_name }) => spaced(designation_name),
    Units: ({ flat_number }) => spaced(flat_number),
  });
  const facts = { Date: { date: call.today }, Helpers: table.rows.length };
  const body = [table.rows.length ? table : { text: message }];
  return { name: 'Daily-Helper.pdf', bytes: pdf({ society: call.society, title: 'Daily Helpers', facts, body }) };
});
