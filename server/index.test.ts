import assert from 'node:assert/strict';
import { spawnSync } from 'node:child_process';
import { once } from 'node:events';
import {
  chmodSync,
  copyFileSync,
  mkdtempSync,
  openSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { request } from 'node:http';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { json } from 'node:stream/consumers';
import { test, type TestContext } from 'node:test';
import { setTimeout as wait } from 'node:timers/promises';
import { constants, deflateRawSync } from 'node:zlib';
import { LOGIN_URL } from '../protocol/account/login.ts';
import { BILL_READING_UPLOAD_URL } from '../protocol/billing/meters.ts';
import { ticketKinds } from '../protocol/community/ticket-kinds.ts';
import { pathFor, type Download, type Endpoint } from '../protocol/endpoint.ts';
import { browserToken, PUSH_STREAM } from '../protocol/push.ts';
import { GATE_NUMBER_LIST_URL, GATE_NUMBER_SAVE_URL } from '../protocol/security/gates.ts';
import { spreadsheet } from './core/documents/documents.ts';
import { MB } from './core/documents/files.ts';
import { png } from './testing-documents.ts';
import { httpRequest, readDocument, startServer, testServer, unzip } from './testing.ts';

const savePath = pathFor(GATE_NUMBER_SAVE_URL, 'admin');

/** A database file with a society, for servers that run as processes of their own. */
function setUp(t: TestContext) {
  const folder = mkdtempSync(join(tmpdir(), 'orvella-'));
  const [file, copy] = [join(folder, 'society.db'), join(folder, 'copy.db')];
  const made = testServer({ file });
  const token = made.enter(made.admin(made.society()));
  const personToken = made.signIn(made.person(), `${browserToken}one`);
  made.db.run`insert into attempts (at) values ('2020-01-01 00:00:00')`;
  made.close();
  const running: (() => unknown)[] = [];
  t.after(async () => {
    for (const kill of running) await kill();
    rmSync(folder, { recursive: true });
  });

  /** It sends JSON whatever the endpoint's encoding is, which a real server accepts. */
  async function start(database = file, options?: Parameters<typeof startServer>[1]) {
    const server = await startServer(database, options);
    running.push(server.kill);
    const post = (path: string, fields: object) =>
      fetch(server.origin + path, { method: 'POST', body: JSON.stringify({ token, ...fields }) });
    const addGate = async (name: string) => (await (await post(savePath, { name })).json()).message;
    return { ...server, post, addGate };
  }

  async function gatesIn(database: string) {
    const server = testServer({ file: database });
    const { data } = await server.request('admin', GATE_NUMBER_LIST_URL, {}, { token });
    server.close();
    return data.map(({ name }) => name);
  }
  return { folder, file, copy, token, personToken, start, gatesIn };
}

function run(script: string, env: Record<string, string>, ...args: string[]) {
  const options = { env: { ...process.env, PORT: '0', ...env }, encoding: 'utf8', timeout: 30_000 } as const;
  return spawnSync(process.execPath, [join(import.meta.dirname, script), ...args], options);
}

function execute(file: string, sql: string) {
  const sqlite = new DatabaseSync(file, { timeout: 10_000 });
  sqlite.exec(sql);
  sqlite.close();
}

test('a server runs its due jobs at start, waits for a busy database, and loses nothing when it is killed', async t => {
  const { file, start, gatesIn } = setUp(t);
  const { addGate, kill } = await start();
  await addGate('First');
  const other = new DatabaseSync(file);
  assert.deepEqual(other.prepare('select * from attempts').all(), []);
  other.exec('begin immediate');
  const added = addGate('Second');
  assert.equal(await Promise.race([added, wait(500, 'waiting')]), 'waiting');
  other.close();
  assert.equal(await added, 'Gate added.');
  await kill();
  assert.deepEqual(await gatesIn(file), ['First', 'Second']);
});

test('a server whose log is a file on the full disk lives on', async t => {
  const { file, start } = setUp(t);
  // A file that is open for reading only takes no line either.
  const { post } = await start(file, { log: openSync(import.meta.filename, 'r') });
  execute(file, "create trigger full before insert on gates begin select raise(abort, 'disk is full'); end");
  const statuses: number[] = [];
  for (let count = 0; count < 4; count++) statuses.push((await post(savePath, { name: 'Late' })).status);
  assert.deepEqual(statuses, [500, 500, 500, 500]);
});

for (const signal of ['SIGINT', 'SIGTERM'] as const)
  test(`${signal} lets a request finish, waits for no stream or stalled request, and leaves one whole file`, async t => {
    const { file, copy, token, personToken, start, gatesIn } = setUp(t);
    const { origin, post, kill } = await start();
    const stream = await post(PUSH_STREAM, { token: personToken });
    const [late, _stalled] = await Promise.all(
      [1, 2].map(async () => {
        const sending = request(origin + savePath, { method: 'POST', headers: { expect: '100-continue' } });
        await once(
          sending.on('error', () => {}),
          'continue',
        );
        return sending;
      }),
    );
    const reader = new DatabaseSync(file);
    reader.exec('select * from gates');

    const ended = kill(signal);
    assert.equal(await stream.text(), '\n');
    const [response] = await once(late.end(JSON.stringify({ token, name: 'Late' })), 'response');
    assert.deepEqual(await json(response), { message: 'Gate added.' });
    assert.deepEqual(await Promise.race([ended, wait(15_000, 'hangs', { ref: false })]), [0, null]);
    copyFileSync(file, copy);
    reader.close();
    assert.deepEqual(await gatesIn(copy), ['Late']);
  });

test('a backup of a running server serves, overwrites nothing, is private, and removes what a killed one has left', async t => {
  const { folder, file, copy, start, gatesIn } = setUp(t);
  chmodSync(file, 0o644);
  const { addGate } = await start();
  await addGate('Before');
  const killed = `${copy}.${run('backup.ts', { DATABASE: folder }).pid}.unfinished`;
  writeFileSync(killed, '');
  assert.equal(run('backup.ts', { DATABASE: file }, copy).status, 0);
  const rights = readdirSync(folder).map(name => [name, statSync(join(folder, name)).mode & 0o777]);
  const files = ['copy.db', 'society.db', 'society.db-shm', 'society.db-wal'];
  assert.deepEqual(Object.fromEntries(rights), Object.fromEntries(files.map(name => [name, 0o600])));
  assert.equal(await addGate('Later'), 'Gate added.');
  assert.match(run('backup.ts', { DATABASE: file }, copy).stderr, /exists already/);
  assert.equal(run('backup.ts', { DATABASE: join(folder, 'typo.db') }).status, 1);
  assert.deepEqual(await gatesIn(copy), ['Before']);
});

test('a start says what the operator may have forgotten, and that the clock is behind', t => {
  const { file } = setUp(t);
  execute(file, "update sessions set used_at = '2099-01-01 10:00:00'");
  const { stderr } = run('index.ts', { DATABASE: file, HOST: '192.0.2.1' });
  for (const line of [
    /FIREBASE_ACCOUNT is not set/,
    /MESSAGE_URL is not set/,
    /SUPPORT_EMAIL is not set/,
    /clock .* but the app was used on 2099-01-01/,
  ])
    assert.match(stderr, line);
});

test('what is wrongly set up stops the start with a message alone', t => {
  const { folder, file, copy } = setUp(t);
  copyFileSync(file, copy);
  execute(copy, 'alter table gates add column colour text');
  const damaged = join(folder, 'damaged.db');
  copyFileSync(file, damaged);
  // As an older version has left it, which must be able to go on with it.
  execute(damaged, 'delete from migrations');
  const content = readFileSync(damaged);
  writeFileSync(damaged, content.fill(1, content.length - 4096));
  const cases = [
    [{ DATABASE: file, TIME_ZONE: 'India' }, /^"India" is no time zone.*\n$/],
    [{ DATABASE: copy }, /^The database does not match.*\n- gates has "colour text".*\n$/],
    [{ DATABASE: damaged }, /^\S+damaged.db is damaged.*\n$/],
    [
      { DATABASE: file, FIREBASE_ACCOUNT: join(import.meta.dirname, '../package.json') },
      /^FIREBASE_ACCOUNT must name.*\n$/,
    ],
    [{ DATABASE: file, CODE_AT_LOGIN: 'yes' }, /^CODE_AT_LOGIN must be 1 or empty, not "yes".\n$/],
    [{ DATABASE: file, WEBSITE_FOLDER: 'nowhere' }, /^WEBSITE_FOLDER must name a folder, not "nowhere".\n$/],
    [{ DATABASE: file, PORT: 'http' }, /Please choose another PORT or HOST: [^\n]*\n$/],
    [{ DATABASE: folder }, /^\S+ can't be used: unable to open database file.*\n$/],
  ] as const;
  for (const [env, message] of cases) {
    const { status, stderr } = run('index.ts', env);
    assert.match(stderr, message);
    assert.equal(status, 1);
  }
  assert.match(run('sms-credits.ts', { DATABASE: file, TIME_ZONE: 'India' }, 'CODE').stderr, cases[0][1]);
  assert.deepEqual(new DatabaseSync(damaged).prepare('select name from migrations').all(), []);

  // No file may grow: like a full disk.
  const start = ['-c', 'ulimit -f 0; exec "$0" index.ts', process.execPath];
  const options = { cwd: import.meta.dirname, env: { ...process.env, DATABASE: file }, encoding: 'utf8' } as const;
  assert.match(spawnSync('sh', start, options).stderr, /^\S+society.db can't be used: disk I\/O error.*\n$/);
});

test('the demo and real data never share a file, and an outdated demo is made anew', async t => {
  const { folder, file, copy, start } = setUp(t);
  const [demoFile, before] = [join(folder, 'society.demo.db'), readFileSync(file)];
  execute(demoFile, 'create table outdated (id)');
  const { post, kill } = await start(file, { args: ['--demo'] });
  const login = await post(pathFor(LOGIN_URL, 'admin'), { email: '9000000001', password: 'welcome' });
  assert.equal((await login.json()).data.first_name, 'Asha');
  await kill('SIGTERM');
  assert.ok(readFileSync(file).equals(before));

  copyFileSync(demoFile, copy);
  for (const DATABASE of [copy, join(folder, 'new.demo.db')])
    assert.match(run('index.ts', { DATABASE }).stderr, /whose password is public/);
});

/** A PNG of some kilobytes with 12,000 × 12,000 transparent pixels. */
function hugePicture() {
  const side = 12_000;
  const megabytes = Math.ceil((side * (4 * side + 1)) / MB);
  const one = deflateRawSync(new Uint8Array(MB), { finishFlush: constants.Z_FULL_FLUSH });
  const end = Buffer.from([3, 0, 0, 0, 0, 1]);
  end.writeUInt16BE((megabytes * MB) % 65521, 2);
  return png(side, side, Buffer.concat([Buffer.from([0x78, 0x9c]), ...Array<Buffer>(megabytes).fill(one), end]));
}

/** A spreadsheet of some kilobytes whose sheet claims to unpack to 320 MB. */
async function lyingSheet() {
  const files = unzip(await spreadsheet({ Readings: { columns: ['Unit'], rows: [] } }));
  const parts = Object.entries(files).flatMap(([name, content]) => {
    const header = Buffer.alloc(30);
    header.write('PK\x03\x04', 'latin1');
    header.writeUInt32LE(content.length, 18);
    header.writeUInt32LE(name.includes('sheet1.xml') ? 320 * MB : content.length, 22);
    header.writeUInt16LE(name.length, 26);
    return [header, Buffer.from(name + content)];
  });
  return Buffer.concat([...parts, Buffer.from('PK\x05\x06'.padEnd(22, '\0'))]);
}

test('downloads that nobody reads, a huge picture and a sheet that claims to be huge neither end a server with 1.5 GB nor hold it up', async t => {
  const { token, start } = setUp(t);
  const { origin, post } = await start(undefined, { memory: 1_500_000 });
  const { save, list, detailsPdf } = ticketKinds.complain;
  const send = (endpoint: Endpoint | Download, fields: object) => {
    const request = httpRequest('admin', endpoint, { ...fields, token });
    return fetch(request.url.replace('http://society.test', origin), request);
  };
  async function complain(picture: Uint8Array<ArrayBuffer>) {
    const fields = { name: 'Leak', desc: 'It drips.', category_id: 101, image: new File([picture], 'leak.png') };
    assert.deepEqual(await (await send(save, fields)).json(), { message: 'Complaint added.' });
    return (await (await send(list, {})).json()).data[0];
  }

  const sheet = await send(BILL_READING_UPLOAD_URL, { file: new File([await lyingSheet()], 'readings.xlsx') });
  assert.match((await sheet.json()).message, /too large/);

  const large = new Uint8Array(12 * MB - 1000);
  large.set([0x89, 0x50, 0x4e, 0x47]);
  const { image } = await complain(large);
  const { port, hostname } = new URL(origin);
  const unread = Array.from({ length: 200 }, () => connect(Number(port), hostname));
  t.after(() => unread.forEach(socket => socket.destroy()));
  const begun = unread.map(socket => {
    socket.write(`GET /uploads/complaints/${image} HTTP/1.1\r\nHost: ${hostname}\r\n\r\n`);
    return once(socket, 'readable');
  });
  const printed = complain(hugePicture()).then(({ id }) => send(detailsPdf, { id }));
  const done = Promise.all([printed, ...begun]);
  for (let isDone = false; !isDone; isDone = await Promise.race([done.then(() => true), wait(50, false)])) {
    const response = await post(pathFor(GATE_NUMBER_LIST_URL, 'admin'), {});
    assert.deepEqual((await response.json()).data, []);
  }
  assert.ok(readDocument(await (await printed).bytes()).includes('Complaint'));
});
