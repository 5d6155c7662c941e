import { fork } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import type { PushMessage } from '../../protocol/push.ts';
import type { ServerCommand, ServerEvent } from './server.ts';

const child = fork(join(__dirname, 'server.ts'), { execArgv: [] });

/** What the server has handed to the push service. */
export const pushes: { app_token: string; push: PushMessage }[] = [];
child.on('message', (event: ServerEvent) => 'push' in event && pushes.push(event));

/** Resolves to the server's address once it listens. */
export async function serverAddress() {
  const [event] = await Promise.race([once(child, 'message'), once(child, 'exit')]);
  if (!event?.port) throw new Error('The society server did not start.');
  return `http://127.0.0.1:${event.port}`;
}

export async function stopServer() {
  if (child.kill()) await once(child, 'exit');
}

export const bringVisitor = (visitor: ServerCommand) => void child.send(visitor);
