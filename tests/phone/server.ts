// The society server of a phone test, with the demo. It runs as a child process, outside of Jest's imitation of a phone.
import { serve } from '@hono/node-server';
import type { PushMessage } from '../../protocol/push.ts';
import { Memberships, Units } from '../../server/core/society/records.ts';
import { seedDemo } from '../../server/scenarios/demo.ts';
import { openPracticeGateway } from '../../server/scenarios/practice-gateway.ts';
import { waitingVisitor } from '../../server/security/visitors.fixture.ts';
import { testServer } from '../../server/testing.ts';

export type ServerEvent = { port: number } | { app_token: string; push: PushMessage };
/** Brings a visitor to the home of the resident with this mobile number. */
export type ServerCommand = { name: string; host: string };

const send = (event: ServerEvent) => process.send!(event);

const server = testServer({
  // Without its page the app opens the gateway's library, whose stand-in pays here.
  practiceGateway: { ...openPracticeGateway(), checkoutPath: undefined },
  sendPush: async (app_token, push) => (send({ app_token, push }), true),
});
seedDemo(server);
serve({ fetch: server.fetch, port: 0, hostname: '127.0.0.1' }, ({ port }) => send({ port }));

process.on('message', ({ name, host }: ServerCommand) => {
  const { unit_id } = server.db.find(Memberships, { contact: host })!;
  waitingVisitor(server, server.db.get(Units, unit_id!), { name });
});
process.on('disconnect', () => process.exit());
