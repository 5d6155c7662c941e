import assert from 'node:assert/strict';
import { test } from 'node:test';
import { roles, type Role } from '../../protocol/endpoint.ts';
import { permissionIds } from '../../protocol/permissions.ts';
import { tree, type Navigator } from '../../protocol/routes.ts';
import { handlers, type Handler } from '../core/requests/answer.ts';
import { notAllowed } from '../core/requests/rights.ts';
import { Memberships } from '../core/society/records.ts';
import { roleOf } from '../core/society/roles.ts';
import { accessLines, type AccessLine } from '../scenarios/access.ts';
import { callersOf, isLineOf, linesOf, probe, tokensOf, type Outcome } from './probe.ts';
import { openWorld } from './world.ts';

const world = openWorld();
const tokens = tokensOf(world);
const lines = handlers.flatMap(handler => linesOf(handler).map(line => ({ handler, line })));

const send = (handler: Handler, line: AccessLine | undefined, token?: string) =>
  world.temporarily(() => probe(world, handler, line?.sample?.(world.own) ?? {}, token));

test('every handler has an access line in a fixture file, and every line a handler', () => {
  const withoutLine = handlers.filter(handler => !linesOf(handler).length);
  assert.deepEqual(
    withoutLine.map(({ path, session }) => `${path} (${session})`),
    [],
  );
  assert.deepEqual(
    accessLines.filter(line => !handlers.some(handler => isLineOf(handler, line))),
    [],
  );
});

test('every sample succeeds', async () => {
  const faults: string[] = [];
  for (const { handler, line } of lines.filter(({ line }) => line.sample)) {
    const responses: Outcome['response'][] = [];
    for (const token of callersOf(handler, tokens)) responses.push((await send(handler, line, token)).response);
    if (responses.every(({ error }) => error)) faults.push(`${handler.path}: ${responses[0].message}`);
  }
  assert.deepEqual(faults, []);
});

// A route that the role lacks would open in another role's app.
test('every notification of the samples names a route of the role that gets it', async () => {
  const outside = tree.routes.SocietyAction.routes.Dashboard.routes;
  const faults = new Set<string>();
  for (const { handler, line } of lines.filter(({ handler, line }) => line.sample && handler.method !== 'GET'))
    await world.temporarily(async () => {
      const token = handler.session === 'member' ? tokens[handler.role].member : tokens.admin.person;
      await probe(world, handler, line.sample!(world.own), token);
      const made = world.server.db.all<{ role: Role; navigate: string }>`
        select role, navigate from notifications join memberships on memberships.id = membership_id where navigate <> ''`;
      for (const { role, navigate } of made) {
        const { route } = roleOf[role];
        const inside = (outside[route as keyof typeof outside] as Navigator).routes.Dashboard as Navigator;
        if (![...Object.keys(inside.routes), route, 'SocietyAll'].includes(navigate)) faults.add(`${role} ${navigate}`);
      }
    });
  assert.deepEqual([...faults], []);
});

test('every download is a file with something in it, and shows no broken value', async () => {
  const faults: string[] = [];
  for (const { handler, line } of lines.filter(({ handler }) => handler.method === 'GET')) {
    const { member, person } = tokens[handler.role];
    const { response } = await send(handler, line, handler.session === 'member' ? member : person);
    // The gateways' pages, which only a server with the practice gateway has.
    if (handler.path.endsWith('/payment/request')) continue;
    const texts = (response.document ?? []) as string[];
    const isPicture = texts[0]?.includes('PNG');
    const broken = isPicture ? undefined : texts.find(text => /\b(undefined|NaN|null)\b|\[object /.test(text));
    if (!texts.join('') || broken) faults.push(`${handler.path}: ${broken ?? response.message}`);
  }
  assert.deepEqual(faults, []);
});

test('a handler is reached with a session of its own kind and role, and with nothing else', async () => {
  const all = roles.map(role => tokens[role].member);
  const faults: string[] = [];
  for (const handler of handlers.filter(({ session }) => session !== 'anyone')) {
    const right = handler.session === 'person' ? tokens.user.person : tokens[handler.role].member;
    for (const token of [undefined, 'unknown', tokens.user.person, ...all]) {
      const { received, response } = await send(handler, linesOf(handler)[0], token);
      const isOtherRole = handler.session === 'member' && all.includes(token!);
      const isRefused =
        !received && (isOtherRole ? response.message?.startsWith(notAllowed) : response.token_not_found === 1);
      if (token === right ? !received : !isRefused) faults.push(`${handler.path}: ${response.message}`);
    }
  }
  assert.deepEqual(faults, []);
});

test('an endpoint needs the permission of its line, and no other', async () => {
  const faults: string[] = [];
  async function isAllowed(handler: Handler, line: AccessLine, granted: readonly number[]) {
    const { role, session } = handler;
    const { received, response } = await world.temporarily(() => {
      world.grant(role, granted);
      // Its role can be edited, and without its limit no refusal can come from a wing.
      world.server.db.update(Memberships, world.own.wingAdmin.id, { permission_wing_id: 0 });
      const caller = tokens[role === 'admin' ? 'wingAdmin' : role];
      return send(handler, line, session === 'member' ? caller.member : caller.person);
    });
    return received && !response.message?.startsWith(notAllowed);
  }

  for (const { handler, line } of lines) {
    const { permission, alsoNeeds = [] } = line;
    const ids = permission === 'none' ? [] : [permission].flat();
    for (const granted of ids.length ? ids.map(id => [id, ...alsoNeeds]) : [[]])
      if (!(await isAllowed(handler, line, granted))) faults.push(`${handler.path} is refused with [${granted}]`);
    const others = permissionIds[handler.role].filter(id => !ids.includes(id));
    if (ids.length && (await isAllowed(handler, line, others))) faults.push(`${handler.path} works without [${ids}]`);
    for (const id of alsoNeeds)
      if (
        await isAllowed(
          handler,
          line,
          [...ids, ...alsoNeeds, ...others].filter(other => other !== id),
        )
      )
        faults.push(`${handler.path} works without ${id}`);
  }
  assert.deepEqual(faults, []);
});
