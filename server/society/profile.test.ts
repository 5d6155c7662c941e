import assert from 'node:assert/strict';
import { test } from 'node:test';
import { APARTMENT_DETAILS_URL, APARTMENT_UPDATE_URL } from '../../protocol/society/societies.ts';
import { testServer } from '../testing.ts';

const picture = new File([new Uint8Array([0xff, 0xd8, 0xff, 0xe0])], 'house.jpg');

test('the committee edits the profile and nothing else of its society; residents see it', async () => {
  const { society, admin, member, person, enter, request, fetch } = testServer();
  const home = society({ code: '48291345' });
  const token = enter(admin(home));
  const neighbour = enter(member(home, 'user', { person: person() }));
  const before = (await request('user', APARTMENT_DETAILS_URL, {}, { token: neighbour })).data;

  const form = { name: 'Blue Meadows', address: '1 Hill Road', billing_email: 'Office@Meadows.in', gst_number: 'null' };
  const posted = { ...form, image: picture, code: '1', type: 3, id: 99, is_sponser: 1 };
  const { image } = await request('admin', APARTMENT_UPDATE_URL, posted, { token });
  const seen = (await request('user', APARTMENT_DETAILS_URL, {}, { token: neighbour })).data;
  const changed = { ...form, image, billing_email: 'office@meadows.in', gst_number: '' };
  assert.deepEqual(seen, { ...before, ...changed });

  const fileOf = async (name: string) =>
    (await fetch(new Request(`http://society.test/uploads/apartment/thumbnail/${name}`))).status;
  assert.equal(await fileOf(image), 200);
  await request('admin', APARTMENT_UPDATE_URL, form, { token });
  assert.equal(await fileOf(image), 200);
  await request('admin', APARTMENT_UPDATE_URL, { ...form, image: picture }, { token });
  assert.equal(await fileOf(image), 404);
});
