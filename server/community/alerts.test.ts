import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ANNOUNCEMENT_ALERT_ANSWER_URL, type AnnouncementAlert } from '../../protocol/community/announcements.ts';
import type { DataResponse } from '../../protocol/endpoint.ts';
import { browserToken, type PushMessage } from '../../protocol/push.ts';
import { notify, unreadCount } from '../core/notify.ts';
import { testServer } from '../testing.ts';
import { ringing } from './alerts.ts';

test('a notice that rings can be fetched by its recipient only, and is read once they have seen it', async () => {
  const { fetch, request, db, now, pushes, society, member, person, signIn } = testServer();
  const [asha, stranger] = [person(), person()];
  const { id } = member(society(), 'user', { person: asha });
  const token = signIn(asha, `${browserToken}asha`);
  const heard: PushMessage[] = [];
  pushes.listen(`${browserToken}asha`, message => heard.push(message));
  notify({ db, now: now(), push: (to, message) => pushes.add(to, message)() }, [id], {
    kind: 4,
    subject: 'Water',
    message: 'Off from 9 to 12',
    route: 'AnnouncementView',
    params: { data: { id: 3, image: 'pump.jpg' } },
    push: ringing,
  });

  const [{ url, ...message }] = heard;
  const item = { id: message.id, apartment_id: message.apartment_id };
  const fetchAs = async (token: string): Promise<DataResponse<AnnouncementAlert>> => {
    const headers = { 'Content-Type': 'application/json' };
    const sent = { method: 'POST', headers, body: JSON.stringify({ ...item, token }) };
    return (await fetch(new Request(`http://society.test${url}`, sent))).json();
  };
  assert.equal((await fetchAs(signIn(stranger))).error, true);
  const { data } = await fetchAs(token);
  assert.deepEqual([data.name, data.desc, data.image], ['Water', 'Off from 9 to 12', 'pump.jpg']);

  assert.equal(unreadCount(db, id), 1);
  await request('user', ANNOUNCEMENT_ALERT_ANSWER_URL, { ...item, event: 'seen' }, { token });
  assert.equal(unreadCount(db, id), 0);
});
