import { download } from '../../protocol/endpoint.ts';
import { pdf, tableOf } from '../../server/core/documents/documents.ts';
import { answerDownload } from '../../server/core/requests/answer.ts';

/** The real server with one more download: a PDF with a row for each member. */
answerDownload('admin', download('/bench/pdf', ['token']), {}, ({ db, society, today }) => {
  const members = db.all<{ id: number; number: string; first_name: string; contact: string }>`
    select memberships.id, number, first_name, contact from memberships join units on units.id = unit_id
    where memberships.society_id = ${society.id}`;
  const table = tableOf(members, {
    Unit: ({ number }) => number,
    Name: ({ first_name }) => first_name,
    Mobile: ({ contact }) => contact,
    'Due Date': () => ({ date: today }),
    Due: ({ id }) => ({ rupees: 1000 + id }),
  });
  return { name: 'Dues.pdf', bytes: pdf({ society, title: 'Dues', body: [table] }) };
});

await import('../../server/index.ts');
