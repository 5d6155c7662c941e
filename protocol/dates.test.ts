import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  financialYear,
  format,
  format_date,
  format_date_time,
  localDate,
  serverDate,
  serverDateTime,
} from './dates.ts';

// Here 02:30 does not exist on 2019-03-10, and late evenings are the next day in UTC.
process.env.TZ = 'America/New_York';

test('dates read as they were sent', () => {
  const cases: [text: string, pattern: string, shown: string][] = [
    ['2019-03-05', 'DD MMM YYYY', '05 Mar 2019'],
    ['2019-03-05 14:07', 'DD MMM YYYY LT', '05 Mar 2019 2:07 PM'],
    ['2019-03-10 02:30:59', 'DD MMM LT', '10 Mar 2:30 AM'],
    ['2019-12-31 00:05', 'DD MMM YYYY h:mm a', '31 Dec 2019 12:05 am'],
    ['2019-12-31 12:00', 'DD MMM YYYY HH:mm', '31 Dec 2019 12:00'],
    ['2019-05-22 21:09', 'Do MMMM YYYY, hh:mm a', '22nd May 2019, 09:09 pm'],
    ['2019-03-05', 'D M MM DD-MM-YYYY', '5 3 03 05-03-2019'],
    ['2020-02-29', 'LT', '12:00 AM'],
    ['2020-02-29 12:59', 'LT', '12:59 PM'],
  ];
  for (const [text, pattern, shown] of cases) assert.equal(format(text, pattern), shown);
});

test('what is no date is shown as nothing', () => {
  const none = [undefined, null, '', 'null', '0000-00-00', '0000-00-00 00:00:00', '2019-02-29', '2019-13-01', 'soon'];
  for (const text of [...none, '2019-01-01 24:00'])
    assert.deepEqual([format_date(text), format_date_time(text), localDate(text)], ['', '', undefined], `${text}`);
});

test("the phone's own time goes to the server and comes back", () => {
  const lateEvening = new Date(2019, 11, 31, 23, 5);
  assert.equal(serverDate(lateEvening), '2019-12-31');
  assert.equal(serverDateTime(lateEvening), '2019-12-31 23:05');
  assert.deepEqual(localDate('2019-12-31 23:05'), lateEvening);
});

test('the financial year turns on 1 April', () => {
  assert.deepEqual(financialYear('2027-03-31'), { start_date: '2026-04-01', end_date: '2027-03-31' });
  assert.deepEqual(financialYear('2027-04-01'), { start_date: '2027-04-01', end_date: '2028-03-31' });
});
