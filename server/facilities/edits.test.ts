import assert from 'node:assert/strict';
import { test } from 'node:test';
import { RULE_LIST_URL, RULE_SAVE_URL } from '../../protocol/community/rules.ts';
import type { ApiResponse, Endpoint, ListResponse, Versioned } from '../../protocol/endpoint.ts';
import { CLASSIFIED_SAVE_URL, MY_CLASSIFIED_LIST_URL } from '../../protocol/facilities/classifieds.ts';
import { NUMBER_DIRECTORY_LIST_URL, NUMBER_DIRECTORY_SAVE_URL } from '../../protocol/facilities/directory.ts';
import { PROPERTY_LIST_URL, PROPERTY_SAVE_URL } from '../../protocol/facilities/resources.ts';
import { VENDOR_LIST_URL, VENDOR_SAVE_URL } from '../../protocol/facilities/vendors.ts';
import { attempt } from '../testing.ts';
import { openSociety } from './facilities.testing.ts';

/** Each form with a first entry, and what two people make of it who have opened it at the same time. */
type Form = {
  who?: 'ravi';
  list: Endpoint<unknown, ListResponse<Versioned & { id: number }>>;
  save: Endpoint;
  entry: object;
  /** What the form posts beside the record. */
  beside?: object;
  first: object;
  second: object;
};
const forms: Record<string, Form> = {
  'a resource': {
    list: PROPERTY_LIST_URL,
    save: PROPERTY_SAVE_URL,
    entry: { name: 'Hall', amount: '2500.50' },
    first: { amount: 3000 },
    second: { name: 'Big hall' },
  },
  'an emergency number': {
    list: NUMBER_DIRECTORY_LIST_URL,
    save: NUMBER_DIRECTORY_SAVE_URL,
    entry: { name: 'Fire', number: '101' },
    first: { number: '112' },
    second: { name: 'Fire brigade' },
  },
  'a vendor': {
    list: VENDOR_LIST_URL,
    save: VENDOR_SAVE_URL,
    entry: { category_id: 1, name: 'Rita', contact: '9400000001' },
    first: { contact: '9400000002' },
    second: { email: 'rita@example.com' },
  },
  'a classified post': {
    who: 'ravi',
    list: MY_CLASSIFIED_LIST_URL,
    save: CLASSIFIED_SAVE_URL,
    entry: { type_id: 1, category_id: 1, name: 'Sofa', price: '900' },
    beside: { selectedState: 27, selectedItems: 27002 },
    first: { price: 800 },
    second: { area: 'Baner' },
  },
  'a rule, which is one text': {
    list: RULE_LIST_URL,
    save: RULE_SAVE_URL,
    entry: { rules: 'No music after 11.' },
    first: { rules: 'No music after 10.' },
    second: { rules: 'No loud music after 11.' },
  },
};

for (const [what, { who, list, save, entry, beside, first, second }] of Object.entries(forms))
  test(`two people who edit ${what} keep their changes, or replace the other's knowingly`, async () => {
    const { as, chair, ...others } = openSociety();
    const member = who ? others[who] : chair;
    const post = (record: object): Promise<ApiResponse & Versioned> =>
      attempt(as(member, save, { ...record, ...beside }));
    const stored = async () => (await as(member, list)).data[0];
    assert.ok(!(await post(entry)).error);

    const opened = await stored();
    await post({ ...opened, ...first });
    const { error, version } = await post({ ...opened, ...second });
    const isSame = Object.keys(first).join() === Object.keys(second).join();
    assert.equal(!!error, isSame);
    assert.partialDeepStrictEqual(await stored(), isSame ? first : { ...first, ...second });
    if (isSame) await post({ ...opened, ...second, version });
    assert.partialDeepStrictEqual(await stored(), second);
  });
