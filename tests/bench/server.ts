import { join } from 'node:path';
import { pathFor, type Endpoint } from '../../protocol/endpoint.ts';
import { GATE_NUMBER_LIST_URL } from '../../protocol/security/gates.ts';
import { DASHBOARD_URL } from '../../protocol/shell/dashboards.ts';
import { MEMBER_DETAILES_URL, MEMBER_LIST_URL } from '../../protocol/society/members.ts';
import { WINGS_LISTS_URL } from '../../protocol/society/wings.ts';
import { startServer, testServer } from '../../server/testing.ts';
import { fill, folder, median, report, sorted } from './shared.ts';

const everyday: Record<string, (turn: number) => [Endpoint, object]> = {
  'the dashboard': () => [DASHBOARD_URL, {}],
  'the gates': () => [GATE_NUMBER_LIST_URL, {}],
  'the wings': () => [WINGS_LISTS_URL, {}],
  "a wing's members": turn => [MEMBER_LIST_URL, { wing_id: 1 + (turn % 5) }],
  'a search': turn => [MEMBER_LIST_URL, { search: `Resident ${turn}` }],
  'a member': turn => [MEMBER_DETAILES_URL, { id: 1 + turn }],
};

/** Each kind is reported on its own, so that quick ones can't make up for slow ones. Returns the slowest time of all. */
export async function timeRequests(origin: string, token: string, circumstance = '') {
  let slowest = 0;
  for (const [what, requestFor] of Object.entries(everyday)) {
    const times: number[] = [];
    for (let turn = 0; turn < 100; turn++) {
      const [endpoint, fields] = requestFor(turn);
      const body = JSON.stringify({ ...fields, token });
      const start = performance.now();
      const response = await (await fetch(origin + pathFor(endpoint, 'admin'), { method: 'POST', body })).text();
      times.push(performance.now() - start);
      if (response.includes('"error":true')) throw new Error(response);
    }
    report(`95 of 100 requests for ${what}${circumstance}`, sorted(times)[94], 20);
    slowest = Math.max(slowest, ...times);
  }
  return slowest;
}

/** Downloads one PDF after the other for as long as the requests are timed. */
async function timeRequestsBesidePdf(origin: string, token: string) {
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
    timeRequests(origin, token, circumstance).finally(() => (isTiming = false)),
  ]);
  // Requests are sent one at a time, so a blocked server would delay too few of them to show above.
  report(`The slowest request${circumstance}`, slowest, 100);
}

export async function benchServer() {
  const file = join(folder, 'society.db');
  const server = testServer({ file });
  const { token } = fill(server, 5);
  server.close();

  const starts: number[] = [];
  for (let turn = 0; turn < 3; turn++) {
    const start = performance.now();
    const { kill } = await startServer(file);
    starts.push(performance.now() - start);
    await kill('SIGTERM');
  }
  report('The server starts with 5,000 units', median(starts), 1000);

  const { origin, kill } = await startServer(file, { script: join(import.meta.dirname, 'server-process.ts') });
  try {
    await timeRequests(origin, token);
    await timeRequestsBesidePdf(origin, token);
  } finally {
    await kill();
  }
}
