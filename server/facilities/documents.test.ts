import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  DOCUMENT_DELETE_URL,
  DOCUMENT_USER_SAVE_URL,
  DOCUMENT_USER_UNIT_LIST_URL,
  DOCUMENT_LIST_URL as list,
  DOCUMENT_SAVE_URL as save,
} from '../../protocol/facilities/documents.ts';
import { unreadCount } from '../core/messages/notify.ts';
import { endMembership } from '../society/past-members.ts';
import { openSociety } from './facilities.testing.ts';

const minutes = { name: 'Minutes', category_id: 2, is_public: 1, attachment: new File(['%PDF-1.4'], 'minutes.pdf') };

test('a document that becomes private leaves the list, the notifications and its address', async () => {
  const { db, as, chair, ravi, statusOf } = openSociety();
  await as(chair, save, minutes);
  assert.equal(unreadCount(db, ravi.id), 1);
  const [{ attachment, ...shared }] = (await as(chair, list)).data;
  await as(chair, save, { ...shared, name: 'Minutes of March' });
  assert.deepEqual([await statusOf(`/storage/${attachment}`), unreadCount(db, ravi.id)], [200, 1]);

  await as(chair, save, { ...shared, is_public: 0 });
  assert.deepEqual([await statusOf(`/storage/${attachment}`), unreadCount(db, ravi.id)], [404, 0]);
  assert.equal((await as(ravi, list)).total, 0);
  const [kept] = (await as(chair, list)).data;
  assert.equal(await statusOf(`/storage/${kept.attachment}`), 200);
  await as(chair, DOCUMENT_DELETE_URL, kept);
  assert.equal(await statusOf(`/storage/${kept.attachment}`), 404);
});

test("a unit's document is the committee's until it is public, and then its owner's and tenant's", async () => {
  const { db, as, chair, ravi, meera, statusOf } = openSociety();
  const upload = { ...minutes, category_id: 101, is_public: 0, unit_id: ravi.unit_id };
  assert.match((await as(chair, DOCUMENT_USER_SAVE_URL, upload)).message!, /Only the committee can open it/);
  const stored = async () => (await as(chair, DOCUMENT_USER_UNIT_LIST_URL, { unit_id: ravi.unit_id })).data[0];
  const seen = () => Promise.all([ravi, meera, chair].map(async member => (await as(member, list)).total));
  assert.deepEqual([unreadCount(db, ravi.id), await seen()], [0, [0, 0, 0]]);
  // The society's form, which makes it public, can't move it to another unit.
  await as(chair, save, { ...(await stored()), is_public: 1, unit_id: meera.unit_id });
  assert.deepEqual([unreadCount(db, ravi.id), await seen()], [1, [1, 0, 0]]);
  const document = await stored();
  await as(chair, save, { ...document, is_public: 0 });
  assert.deepEqual([await seen(), await statusOf(`/storage/${document.attachment}`)], [[0, 0, 0], 404]);
});

test('a new tenant gets neither the papers of the one before nor word of them, and the owner keeps them', async () => {
  const { db, as, make, society, chair, ravi } = openSociety();
  const { unit_id } = ravi;
  const moveIn = () =>
    make.member(society, 'user', {
      person: make.person({ first_name: 'New', last_name: 'Tenant' }),
      unit_id,
      unit_status_id: 3,
    });
  const upload = (name: string, is_public = 1) =>
    as(chair, DOCUMENT_USER_SAVE_URL, { ...minutes, name, is_public, category_id: 105, unit_id });
  const before = moveIn();
  for (const at of ['2026-06-01 10:00:00', '2027-03-10 09:00:00']) {
    await upload('Old');
    db.run`update documents set uploaded_at = ${at} where uploaded_at = ${make.now()}`;
  }
  await upload('Private', 0);
  db.run`update documents set uploaded_at = '2027-03-10 09:00:00' where name = 'Private'`;
  endMembership({ db, today: '2027-03-10', society, member: chair }, before);
  const after = moveIn();
  const [late] = (await as(chair, DOCUMENT_USER_UNIT_LIST_URL, { unit_id })).data;
  const shared = await as(chair, save, { ...late, name: 'Late', is_public: 1 });
  assert.match(shared.message!, /^Document saved\. New Tenant can't open it, .* choose the document again/);
  assert.equal(unreadCount(db, after.id), 0);
  await upload('New');
  const names = async (member: typeof ravi) => (await as(member, list)).data.map(({ name }) => name).join();
  assert.deepEqual([await names(after), await names(ravi)], ['New', 'New,Late,Old,Old']);
  const again = { id: late.id, name: 'Late', category_id: 105, is_public: 1, attachment: minutes.attachment };
  assert.equal((await as(chair, save, again)).message, 'Document saved.');
  assert.deepEqual([unreadCount(db, after.id), await names(after)], [1, 'New,Late']);
});

test('a new tenant gets no papers of an owner who had left, nor a new owner those of a former tenant', async () => {
  for (const [leaving, entering] of [
    [1, 3],
    [3, 1],
  ]) {
    const { db, as, make, society, wing, chair } = openSociety();
    const unit_id = make.unitsOf(wing)[2].id;
    const moveIn = (unit_status_id: number) =>
      make.member(society, 'user', { person: make.person(), unit_id, unit_status_id });
    const before = moveIn(leaving);
    await as(chair, DOCUMENT_USER_SAVE_URL, { ...minutes, name: 'Identity', category_id: 105, unit_id });
    db.run`update documents set uploaded_at = '2026-06-01 10:00:00'`;
    assert.equal((await as(before, list)).total, 1);
    endMembership({ db, today: '2027-03-10', society, member: chair }, before);
    assert.equal((await as(moveIn(entering), list)).total, 0);
  }
});

test('a document has expired from the day after its date, and has no date once expiry is off', async () => {
  const { as, chair } = openSociety();
  for (const [is_expired, expired_date, expected] of [
    [1, '2027-03-09', ['2027-03-09', 1]],
    [1, '2027-03-10', ['2027-03-10', 0]],
    [0, '2027-03-09', ['', 0]],
  ] as const) {
    await as(chair, save, { ...minutes, is_expired, expired_date });
    const [newest] = (await as(chair, list)).data;
    assert.deepEqual([newest.expired_date, newest.is_actual_expired], expected);
  }
});

test('what cannot be stored is refused in plain words', async () => {
  const { as, chair } = openSociety();
  for (const [change, message] of [
    [{ attachment: undefined }, /choose a document/],
    [{ attachment: new File([], 'empty.csv') }, /is empty/],
    [{ attachment: new File(['<script>alert(1)</script>'], 'page.pdf') }, /kind are not accepted/],
    [{ attachment: new File(['%PDF', new Uint8Array(13 << 20)], 'big.pdf') }, /too large: at most 12 MB/],
    [{ category_id: 101 }, /Category/],
    [{ is_expired: 1 }, /Expiry Date is required/],
  ] as const)
    await assert.rejects(as(chair, save, { ...minutes, ...change }), message);
  assert.equal((await as(chair, list)).total, 0);
});
