import assert from 'node:assert/strict';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import type { Person } from '../server/core/society/records.ts';
import { chooseGate, Gates } from '../server/security/gate-records.ts';
import { fill, fromMenu, openJourney, sees, tap, tapOn } from './browser.ts';

const folder = mkdtempSync(join(tmpdir(), 'camera-'));
const video = join(folder, 'video.y4m');
const { db, phoneOf, close, origin, now, ...make } = await openJourney(undefined, [
  '--use-fake-device-for-media-stream',
  '--use-fake-ui-for-media-stream',
  `--use-file-for-fake-video-capture=${video}`,
]);
after(close);
after(() => rmSync(folder, { recursive: true }));

const side = 800;

/** Makes the camera's video one frame with these grey values. */
function film(greys: Uint8Array) {
  const head = Buffer.from(`YUV4MPEG2 W${side} H${side} F10:1 Ip A1:1 C420jpeg\nFRAME\n`);
  writeFileSync(video, Buffer.concat([head, greys, Buffer.alloc(side ** 2 / 2, 128)]));
}

/** Holds a PNG in front of the camera. The page only decodes it. */
async function showToCamera(page: Page, png: Buffer) {
  const greys = await page.evaluate(
    async ([base64, side]) => {
      const picture = await createImageBitmap(await (await fetch(`data:image/png;base64,${base64}`)).blob());
      const canvas = new OffscreenCanvas(side, side).getContext('2d')!;
      canvas.drawImage(picture, 0, 0);
      const reds = canvas.getImageData(0, 0, side, side).data.filter((_, at) => at % 4 === 0);
      return Array.from(reds, red => String.fromCharCode(red)).join('');
    },
    [png.toString('base64'), side] as const,
  );
  film(Buffer.from(greys, 'latin1'));
}

const signedIn = (person: Person) => phoneOf(person, { permissions: ['clipboard-read', 'clipboard-write'] });

/** Asha lives in A 101. The guard has the list of passes open. */
async function setUp() {
  const society = make.society();
  const [unit] = make.unitsOf(make.wing(society, { name: 'A', floors: 1, units: 1 }));
  const [asha, ganesh] = ['Asha', 'Ganesh'].map(first_name => make.person({ first_name }));
  make.member(society, 'user', { person: asha, unit_id: unit.id, unit_status_id: 1 });
  const { id } = make.member(society, 'visitor', { person: ganesh });
  chooseGate(db, id, db.insert(Gates, { society_id: society.id, name: 'Main gate' }));
  const guard = await signedIn(ganesh);
  await tap(guard, /^Green Meadows/);
  return { asha, guard };
}

async function openScanner(guard: Page) {
  await tap(guard, 'Visitor Entry', /^Gate Pass/, 'Scan QR Code');
}

test('a resident shares a pass, the guard scans its picture, and once it is expired it is refused', async () => {
  const { asha, guard } = await setUp();
  const foreign: string[] = [];
  guard.on(
    'request',
    request =>
      void (request.url().startsWith('http') && !request.url().startsWith(origin) && foreign.push(request.url())),
  );

  const resident = await signedIn(asha);
  await tap(resident, /^Green Meadows/, 'My Visitors', /^Gate Pass/, 'Add');
  await fill(resident, 'Name', 'Ravi Kumar');
  await fill(resident, 'Mobile Number', '9700000002');
  await tap(resident, 'Type: Select Type');
  await tapOn(resident.getByRole('radio', { name: 'Guest' }));
  for (const label of ['Valid From', 'Valid To']) await resident.getByLabel(label).fill(now().slice(0, 10));
  await tap(resident, 'Save', 'OK');
  const [shared] = await Promise.all([
    resident.waitForEvent('download'),
    sees(resident, /^Copied/),
    tap(resident, 'Share: Ravi Kumar'),
  ]);
  const [code] = /\d{10}/.exec(await resident.evaluate(() => navigator.clipboard.readText()))!;

  await showToCamera(resident, readFileSync(await shared.path()));
  // Both parts of the scanner are lost on the way at first.
  await guard.route('**/qr-camera-*', route => route.abort(), { times: 1 });
  await guard.route('**/zxing_reader.*', route => route.abort(), { times: 2 });
  await openScanner(guard);
  await tap(guard, 'Try again');
  await sees(guard, 'Asha Rao');
  await tap(guard, 'Save');
  await sees(guard, 'Entry saved. Ravi Kumar may come in.');
  await tap(guard, 'OK');

  await tap(resident, /^Ravi Kumar/);
  await sees(resident, `Gate Pass No. - ${code}`, /^In Time: /);
  await fromMenu(resident, 'Expired');
  await tap(resident, 'YES', 'OK');
  await resident.getByRole('img', { name: 'expired' }).last().waitFor();

  await openScanner(guard);
  await sees(guard, 'The gate pass of Ravi Kumar has expired.');
  // The scanner is armed again, and reads the picture that is still in front of it.
  await Promise.all([guard.waitForResponse(/gate-pass\/validate/), tap(guard, 'OK')]);
  assert.deepEqual([...foreign, ...guard.faults, ...resident.faults], []);
});

test('the number of an identity card is typed, and the host is asked about its holder', async () => {
  const { asha, guard } = await setUp();
  await signedIn(asha);
  const imran = make.person({ first_name: 'Imran' });
  make.admin(make.society(), { person: imran });
  const holder = await signedIn(imran);
  await tap(holder, 'Menu', 'Gate ID Card');
  const [code] = /\d{10}/.exec((await holder.getByText(/^Gate Pass No/).textContent())!)!;

  film(Buffer.alloc(side ** 2));
  await openScanner(guard);
  await fill(guard, 'Gate Pass No.', code);
  await sees(guard, 'Imran Rao');
  // Coming back from the host selection, the screen takes the next number.
  await tap(guard, 'Next', 'Back');
  await fill(guard, 'Gate Pass No.', code);
  await tap(guard, 'Next', /^101 /, 'Save');
  await guard.getByRole('timer').waitFor();
  await sees(guard, /Imran Rao/);
  assert.deepEqual([...guard.faults, ...holder.faults], []);
});
