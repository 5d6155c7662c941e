import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { MembershipActivation } from '../../protocol/account/memberships.ts';
import { destinationsAfter, type Destination } from './arrival.ts';

const ads = { image: 'corner.jpg', timer: 2000 };
const answer = (role_id: number | string, is_sponser: number, is_setup: number, more: object = {}) =>
  ({ route: 'App', data: { role_id }, apartment: { is_sponser, is_setup }, ads, ...more }) as MembershipActivation;

const sponsor = ['SponserAds', { data: ads, navigate_name: 'App' }];
const setUp = ['SocietyCreate', { apartment: { is_sponser: 0, is_setup: 0 } }];
const news: Destination = ['MeetingView', { id: 5 }];
const refused = { error: true, param: { text: 'First this' } };

test('what opens after entering a membership', () => {
  for (const [what, response, inside, stops] of [
    ['a resident', answer(4, 0, 1), undefined, [['App']]],
    ['a worker, whatever the society is', answer('8', 1, 0), undefined, [['App']]],
    ['a sponsored society', answer(4, 1, 1), undefined, [sponsor]],
    ['a sponsored society that is not set up', answer(1, 1, 0), undefined, [sponsor]],
    ['a society that the committee has to set up', answer('1', 0, 0), undefined, [setUp]],
    ['a society that others have to set up', answer(4, 0, 0), undefined, [['App']]],
    ['a notification', answer(1, 1, 0), news, [['App'], news]],
    ['a refusal that names a screen', answer(1, 1, 1, refused), news, [['App', { data: refused.param }]]],
  ] as const)
    assert.deepEqual(destinationsAfter(response, inside), stops, what);
});
