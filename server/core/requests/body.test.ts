import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setImmediate } from 'node:timers/promises';
import { LOGIN_URL } from '../../../protocol/account/login.ts';
import { pathFor, type Endpoint } from '../../../protocol/endpoint.ts';
import { GATE_NUMBER_LIST_URL, GATE_NUMBER_SAVE_URL } from '../../../protocol/security/gates.ts';
import { MEMBER_LIST_URL, MEMBER_MULTIPLE_OWNER_SAVE } from '../../../protocol/society/members.ts';
import { WINGS_SAVE_URL } from '../../../protocol/society/wings.ts';
import { testServer } from '../../testing.ts';
import { kB, MB, UploadedFile } from '../documents/files.ts';
import { openBodyReader } from './body.ts';

const [json, form, multipart] = [
  'application/json',
  'application/x-www-form-urlencoded',
  'multipart/form-data; boundary=x',
];
const part = (parameters: string, content: string) =>
  `--x\r\nContent-Disposition: form-data; ${parameters}\r\n\r\n${content}\r\n`;
const posted = (path: string, type: string, body: BodyInit) =>
  new Request(`http://society.test${path}`, {
    method: 'POST',
    headers: { 'content-type': type },
    body,
    duplex: 'half',
  } as RequestInit);

function setUp() {
  const server = testServer();
  const home = server.society();
  const token = server.enter(server.admin(home));

  async function send(endpoint: Endpoint, type: string, body: BodyInit, remoteAddress = '') {
    const incoming = { socket: { remoteAddress }, headers: {} };
    const response = await server.fetch(posted(pathFor(endpoint, 'admin'), type, body), { incoming });
    return (await response.json()).message as string;
  }

  /** Sends a gate's form without its end, which `finish` adds. */
  async function beginUpload(address: string, size: number) {
    const { readable, writable } = new TransformStream();
    const writer = writable.getWriter();
    const fields = part('name="token"', token) + part('name="name"', 'Gate');
    void writer.write(Buffer.from(fields + part('name="unused"; filename="a"', 'a'.repeat(size))));
    const upload = {
      outcome: 'waiting',
      write: (text: string) => writer.write(Buffer.from(text)),
      finish: () => (void upload.write('--x--'), void writer.close(), done),
    };
    const done = send(GATE_NUMBER_SAVE_URL, multipart, readable, address).then(message => (upload.outcome = message));
    await setImmediate();
    return upload;
  }
  return { ...server, home, token, send, beginUpload };
}

test('a body that is too large or makes no sense gets a clear refusal', async () => {
  const { send } = setUp();
  const [tooLarge, unreadable] = ['The request is too large.', "The request can't be read."];
  const file = (size: number) => `${part('name="image"; filename="a.jpg"', 'a'.repeat(size))}--x--`;
  const cases: [Endpoint, type: string, body: string, message: string][] = [
    [LOGIN_URL, json, `{"email":"${'a'.repeat(20 * kB)}"}`, tooLarge],
    [GATE_NUMBER_LIST_URL, json, `{"a":"${'a'.repeat(300 * kB)}"}`, tooLarge],
    [MEMBER_LIST_URL, form, 'a&'.repeat(20_000), tooLarge],
    [WINGS_SAVE_URL, json, `{"a":[${'{},'.repeat(200_000)}1]}`, tooLarge],
    [GATE_NUMBER_SAVE_URL, multipart, `${part('name="a"', '').repeat(20_000)}--x--`, tooLarge],
    [GATE_NUMBER_SAVE_URL, multipart, `${part('name="a"', 'a'.repeat(MB))}--x--`, tooLarge],
    [GATE_NUMBER_SAVE_URL, multipart, file(12 * MB), 'Your session has ended.'],
    [GATE_NUMBER_SAVE_URL, multipart, file(12 * MB + 1), 'The file is too large: at most 12 MB.'],
    [GATE_NUMBER_SAVE_URL, multipart, file(50 * MB), 'The file is too large: at most 12 MB.'],
    [GATE_NUMBER_SAVE_URL, multipart, part('name="a"', 'cut off'), unreadable],
    [GATE_NUMBER_LIST_URL, json, '{"name": "half', unreadable],
    [GATE_NUMBER_LIST_URL, json, '["a", "list"]', unreadable],
    [GATE_NUMBER_LIST_URL, json, `{"a":"\\"${'['.repeat(50)}"}`, 'Your session has ended.'],
    [MEMBER_LIST_URL, form, '__proto__[]=1', unreadable],
    [MEMBER_LIST_URL, form, 'a=1&a[]=2', unreadable],
    [MEMBER_LIST_URL, json, '{}', `This address takes ${form}, not "${json}".`],
  ];
  for (const [endpoint, type, body, message] of cases)
    assert.equal(await send(endpoint, type, body), message, `${body.slice(0, 80)} (${body.length})`);
});

test('multipart bodies are read as browsers and phones write them', async () => {
  const type = 'multipart/form-data; charset=utf-8; boundary="x"';
  const body = [
    part('name="name"', 'मुख्य\r\n\r\n--gate'),
    part('name=empty', ''),
    part('name="ids[]"', '1') + part('name="ids[]"', '2'),
    `--x\r\ncontent-type: image/png\r\ncontent-disposition: form-data; filename="a; name=b.png"; name="image"\r\n\r\nPNG\r\n`,
    `--x\r\nContent-Disposition: form-data; name="stored"\r\nContent-Type: image/png\r\n\r\n${'a'.repeat(MB)}\r\n`,
    '--x--\r\n',
  ].join('');
  assert.deepEqual(await openBodyReader({})(posted('/', type, body), '', { as: 'multipart' }), {
    name: 'मुख्य\r\n\r\n--gate',
    empty: '',
    ids: ['1', '2'],
    image: new UploadedFile('a; name=b.png', Buffer.from('PNG')),
    stored: new UploadedFile('', Buffer.from('a'.repeat(MB))),
  });
});

test('a file has its true name, from a phone and from a browser', async () => {
  for (const [sent, name] of [
    ['May%20minutes%20%E0%A4%86.pdf', 'May minutes आ.pdf'],
    ['100%25.pdf', '100%.pdf'],
    ['100%.pdf', '100%.pdf'],
    ['Rise of 5%25 in May.pdf', 'Rise of 5%25 in May.pdf'],
  ]) {
    const body = `${part(`name="file"; filename="${sent}"`, 'PDF')}--x--`;
    const { file } = await openBodyReader({})(posted('/', multipart, body), '', { as: 'multipart' });
    assert.equal((file as UploadedFile).name, name);
  }
});

test('the largest wing and the owners of 5,000 units fit into their requests', async () => {
  const { request, token, home, wing, unitsOf, member } = setUp();
  const tower = wing(home, { name: 'A', floors: 99, units: 99 });
  const units = unitsOf(tower).map(({ id, number, floor, status }) => ({ id, number, floor, status }));
  const floor_info = Object.values(Object.groupBy(units, ({ floor }) => floor));
  const grid = { id: tower.id, step2: 1, floor_info, changed: units.map(({ id, status }) => [id, status]) };
  assert.equal((await request('admin', WINGS_SAVE_URL, grid, { token })).message, 'Wing A is saved.');

  const owner = member(home, 'user', { unit_id: units[0].id, unit_status_id: 1 });
  const entries = units
    .slice(0, 5000)
    .map(({ id }, at) => [`unit_${id}`, { unit_id: id, user_id: owner.id + at, rent_user_id: 123_456 }]);
  const map = { id: owner.id, unit: Object.fromEntries(entries) };
  assert.equal((await request('admin', MEMBER_MULTIPLE_OWNER_SAVE, map, { token })).message, 'Units saved.');
});

test("unfinished bodies share 64 MB, and a flood does not take other people's room", async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { beginUpload } = setUp();
  const slow = await beginUpload('honest', 5 * MB);
  const flood: (typeof slow)[] = [];
  // With IPv6 these addresses are all one sender's.
  for (let count = 0; count < 30; count++) flood.push(await beginUpload(`2001:db8::${count}`, 4 * MB));
  assert.equal(flood.filter(({ outcome }) => outcome === 'waiting').length, 14);
  assert.match(flood[0].outcome, /busy/);
  assert.equal(await slow.finish(), 'Gate added.');

  // Each of these holds less than the small request does.
  const crowd = async (name: string, count: number) => {
    while (count--) flood.push(await beginUpload(`${name} ${count}`, 100 * kB));
  };
  await crowd('before', 600);
  const small = await beginUpload('honest', 200 * kB);
  await crowd('after', 100);
  assert.equal(await small.finish(), 'Gate added.');
  await Promise.all(flood.map(({ finish }) => finish()));
});

test('a body that stops arriving is given up', async t => {
  const { beginUpload } = setUp();
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const [stalled, slow] = [await beginUpload('a', kB), await beginUpload('b', kB)];
  for (let turn = 0; turn < 4; turn++) {
    t.mock.timers.tick(15_000);
    void slow.write(part('name="more"', ''));
    await setImmediate();
  }
  assert.match(stalled.outcome, /did not arrive/);
  assert.equal(await slow.finish(), 'Gate added.');
});
