import { join } from 'node:path';
import { COMPLAIN_GET_NEW_MESSAGE_URL } from '../../protocol/community/complaints.ts';
import { categories } from '../../server/community/ticket-options.ts';
import { addMessage, addTicket } from '../../server/community/ticket-records.ts';
import { Memberships } from '../../server/core/society/records.ts';
import { testServer } from '../../server/testing.ts';
import { withServer } from './requests.ts';
import { everyday } from './server.ts';
import { fill, folder } from './shared.ts';

const threads = 500;
const pollPeriod = 5000;

/** The everyday requests while 500 residents each have a thread of ten messages open. */
export async function benchTickets() {
  const file = join(folder, 'tickets.db');
  const server = testServer({ file });
  const { token } = fill(server, 5);
  const polls = server.transaction(work =>
    work.db
      .findAll(Memberships, { role: 'user' })
      .slice(0, threads)
      .map(({ id }) => {
        work.db.update(Memberships, id, { person_id: server.person().id });
        const writer = { ...work, member: work.db.get(Memberships, id) };
        const ticket = addTicket(writer, { kind: 'complain', name: 'Leak', category_id: categories.complain[0].id });
        for (let count = 1; count < 10; count++) addMessage(writer, ticket, 'It still drips.');
        const last_id = work.db.value`select max(id) from ticket_messages`;
        return { complain_id: ticket.id, last_id, token: server.enter(writer.member) };
      }),
  );
  server.close();

  await withServer({ file, tokens: { admin: token } }, async ({ send, time }) => {
    const sent: Promise<number>[] = [];
    const poll = () => sent.push(send(COMPLAIN_GET_NEW_MESSAGE_URL, polls[sent.length % threads], 'user'));
    const timer = setInterval(poll, pollPeriod / threads);
    await time(everyday, ` while ${threads} threads poll`).finally(() => clearInterval(timer));
    await Promise.all(sent);
  });
}
