import type { HttpBindings } from '@hono/node-server';

/** Empty in tests that call `fetch` directly. */
export type Connection = Partial<HttpBindings>;

/**
 * The client's address, by which attempts, buffers and turns are shared out. Anybody can send the header, so only a proxy
 * on this machine is trusted, which appends to it.
 */
export function addressOf({ incoming }: Connection = {}) {
  const peer = incoming?.socket.remoteAddress ?? '';
  const forwarded = /^(::1$|(::ffff:)?127\.)/.test(peer) && incoming?.headers['x-forwarded-for'];
  return networkOf(forwarded ? String(forwarded).split(',').at(-1)!.trim() : peer);
}

/** With IPv6 one home line has a whole range of addresses: all that share their first 56 bits, which are 14 digits. */
function networkOf(address: string) {
  if (!address.includes(':') || address.includes('.')) return address.replace(/^::ffff:/, '');
  const [head, tail = []] = address.split('::').map(part => part.split(':').filter(Boolean));
  const groups = [...head, ...Array<string>(Math.max(0, 8 - head.length - tail.length)).fill('0'), ...tail];
  return [...groups.slice(0, 3), groups[3].padStart(4, '0').slice(0, 2)].join(':');
}
