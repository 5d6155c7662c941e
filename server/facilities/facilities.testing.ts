import type { ApiResponse, Endpoint } from '../../protocol/endpoint.ts';
import type { Membership } from '../core/society/records.ts';
import { testServer } from '../testing.ts';

/** A society with its chair, and the owners of A 101 and A 102 since 2020, on 10 March 2027. */
export function openSociety() {
  const server = testServer({ clock: () => new Date('2027-03-10T06:00:00Z') });
  const society = server.society();
  const wing = server.wing(society, { name: 'A', floors: 1, units: 3 });
  const chair = server.admin(society);
  const [ravi, meera] = ['Ravi', 'Meera'].map((first_name, at) =>
    server.member(society, 'user', {
      person: server.person({ first_name }),
      unit_id: server.unitsOf(wing)[at].id,
      unit_status_id: 1,
      created_at: '2020-01-01 10:00:00',
    }),
  );

  /** Sends a request with the membership's session, or with its person's where the endpoint takes that. */
  const as = <Body, Result extends ApiResponse>(
    member: Membership,
    endpoint: Endpoint<Body, Result>,
    fields: { [Field in keyof Body]?: unknown } = {},
  ) => {
    const token = endpoint.by === 'person' ? server.signIn({ id: member.person_id! }) : server.enter(member);
    return server.request(member.role, endpoint, fields, { token });
  };
  const statusOf = async (path: string) => (await server.fetch(new Request(`http://society.test${path}`))).status;
  return { make: server, db: server.db, society, wing, chair, ravi, meera, as, statusOf };
}
