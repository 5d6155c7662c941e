import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  CLASSFIED_IMAGE_DELETE_URL,
  CLASSIFIED_DELETE_URL,
  CLASSIFIED_DETAIL_URL as details,
  CLASSIFIED_INTERESTED_LIST_URL as interests,
  CLASSIFIED_LIST_URL as list,
  CLASSIFIED_SAVE_URL as save,
  CLASSIFIED_INTERESTED_SAVE_URL as showInterest,
} from '../../protocol/facilities/classifieds.ts';
import { memberStatus } from '../../protocol/society/members.ts';
import { Files } from '../core/documents/files.ts';
import { attempt } from '../testing.ts';
import { openSociety } from './facilities.testing.ts';

const sofa = { type_id: 1, category_id: 1, name: 'Sofa', price: '900', selectedState: 27, selectedItems: '' };
const photo = new File([new Uint8Array([0xff, 0xd8, 0xff, 0xe0])], 'sofa.jpg');

test('a post for the own society shows only to its active members', async () => {
  const { as, make, society, ravi, meera } = openSociety();
  await as(ravi, save, { ...sofa, name: 'Cot', is_apartment: 1 });
  await as(ravi, save, sofa);
  const [, { id }] = (await as(ravi, list)).data;
  const elsewhere = make.society();
  const stranger = make.admin(elsewhere);
  // Entered by the stranger, he has never opened it.
  make.member(elsewhere, 'user', { person_id: ravi.person_id });
  const applicant = make.member(society, 'user', { person: make.person(), status: memberStatus.waiting });
  for (const [reader, isInside] of [
    [meera, true],
    [applicant, false],
    [stranger, false],
  ] as const) {
    const found = (await as(reader, list, { search: 'furn' })).data.map(({ name }) => name);
    assert.deepEqual(found, isInside ? ['Sofa', 'Cot'] : ['Sofa']);
    assert.equal(!(await attempt(as(reader, details, { id }))).error, isInside);
    assert.equal(!(await attempt(as(reader, showInterest, { id, name: 'Me', contact: '1' }))).error, isInside);
  }
});

test('nobody fills the board: it shows the newest five posts of each person, and a search the others', async () => {
  const { as, ravi, meera } = openSociety();
  await as(meera, save, { ...sofa, name: 'Cot' });
  for (const is_apartment of [0, 1])
    for (let at = 0; at < 7; at++) await as(ravi, save, { ...sofa, name: `${is_apartment}${at}`, is_apartment });
  const shown = async (search = '') => (await as(meera, list, { search })).data.map(({ name }) => name).join(' ');
  assert.equal(await shown(), '16 15 14 13 12 06 05 04 03 02 Cot');
  assert.equal(await shown('01'), '01');
  for (let count = 14; count < 100; count++) await as(ravi, save, sofa);
  await assert.rejects(as(ravi, save, sofa), /at most 100 posts/);
});

test('a second interest replaces the first, and only the poster reads it', async () => {
  const { as, chair, ravi, meera } = openSociety();
  await as(ravi, save, sofa);
  const [{ id }] = (await as(meera, list)).data;
  await as(chair, showInterest, { id, name: 'Asha', contact: '2', notes: 'Today?' });
  for (const notes of ['Sunday?', 'Monday?']) await as(meera, showInterest, { id, name: 'Meera', contact: '1', notes });
  assert.deepEqual(
    (await as(ravi, interests, { id })).data.map(({ notes }) => notes),
    ['Monday?', 'Today?'],
  );
  assert.equal((await attempt(as(meera, interests, { id }))).error, true);
});

test('stored photos count once towards the six, the first is the cover, and their files go with them', async () => {
  const { db, as, ravi } = openSociety();
  await as(ravi, save, { ...sofa, 'images[]': Array(5).fill(photo) });
  const [{ id }] = (await as(ravi, list)).data;
  const media = (await as(ravi, details, { id })).media!;
  const stored = media.map(({ file }) => file);
  await assert.rejects(as(ravi, save, { ...sofa, id, 'images[]': [...stored, photo, photo] }), /at most 6/);
  await as(ravi, save, { ...sofa, id, 'images[]': [...stored, photo] });
  await as(ravi, CLASSFIED_IMAGE_DELETE_URL, { ...media[0], classified_id: id });
  assert.equal((await as(ravi, list)).data[0].image, stored[1]);
  assert.equal(db.findAll(Files, {}).length, 5);
  await as(ravi, CLASSIFIED_DELETE_URL, { id });
  assert.equal(db.findAll(Files, {}).length, 0);
});
