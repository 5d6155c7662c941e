import { join } from 'node:path';
import { GATE_NUMBER_LIST_URL } from '../../protocol/security/gates.ts';
import { DASHBOARD_URL } from '../../protocol/shell/dashboards.ts';
import { MEMBER_DETAILES_URL, MEMBER_LIST_URL } from '../../protocol/society/members.ts';
import { WINGS_LISTS_URL } from '../../protocol/society/wings.ts';
import { startServer } from '../../server/testing.ts';
import { withServer, type Client, type Everyday } from './requests.ts';
import { median, report } from './shared.ts';
import { yearOfBills } from './year-of-bills.ts';

export const everyday: Everyday = {
  'the dashboard': () => [DASHBOARD_URL, {}],
  'the gates': () => [GATE_NUMBER_LIST_URL, {}],
  'the wings': () => [WINGS_LISTS_URL, {}],
  "a wing's members": turn => [MEMBER_LIST_URL, { wing_id: 1 + (turn % 5) }],
  'a search': turn => [MEMBER_LIST_URL, { search: `Resident ${turn}` }],
  'a member': turn => [MEMBER_DETAILES_URL, { id: 1 + turn }],
};

/** Downloads one PDF after the other for as long as the requests are timed. */
async function timeRequestsBesidePdf({ origin, time }: Client, token: string) {
  let isTiming = true;
  async function downloadPdfs() {
    while (isTiming) {
      const text = await (await fetch(`${origin}/bench/pdf?token=${token}`)).text();
      if (!text.startsWith('%PDF')) throw new Error(text);
    }
  }
  const circumstance = ' while a PDF of 5,000 rows is written';
  const [, slowest] = await Promise.all([
    downloadPdfs(),
    time(everyday, circumstance).finally(() => (isTiming = false)),
  ]);
  // Requests are sent one at a time, so a blocked server would delay too few of them to show above.
  report(`The slowest request${circumstance}`, slowest, 100);
}

export async function benchServer() {
  const { file, token } = yearOfBills('server');
  const starts: number[] = [];
  for (let turn = 0; turn < 5; turn++) {
    const start = performance.now();
    const { kill } = await startServer(file);
    starts.push(performance.now() - start);
    await kill('SIGTERM');
  }
  report('The server starts with 5,000 units, a year of bills and 100,000 visits', median(starts), 1000);

  const script = join(import.meta.dirname, 'server-process.ts');
  await withServer({ file, tokens: { admin: token }, script }, async client => {
    await client.time(everyday);
    await timeRequestsBesidePdf(client, token);
  });
}
