import assert from 'node:assert/strict';
import { spawnSync } from 'node:child_process';
import { globSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { handlers } from '../core/requests/answer.ts';
import { bodiesOf } from './attacks.ts';
import { callersOf, linesOf, probe, tokensOf, type Body } from './probe.ts';
import { openWorld } from './world.ts';

// A query is believed to return the type that it is given. So the compiler gets the responses themselves to check.

const root = join(import.meta.dirname, '../..');

/** Where the protocol declares each endpoint. */
const places = new Map<unknown, { file: string; name: string }>();
for (const path of globSync('protocol/**/*.ts', { cwd: root, exclude: ['**/*.test.ts'] })) {
  const file = path.replaceAll('\\', '/');
  for (const [name, value] of Object.entries(await import(`../../${file}`))) places.set(value, { file, name });
}

/** Lines of code that hold each response against its endpoint's type, with the endpoint's address. */
async function checksOfResponses() {
  const world = openWorld();
  const tokens = tokensOf(world);
  const changes = () => world.server.db.value`select total_changes()`;
  const checks = new Map<string, string>();
  const requests: { file: string; send: () => Promise<boolean>; writes: boolean }[] = [];
  for (const handler of handlers.filter(({ method }) => method === 'POST'))
    for (const token of callersOf(handler, tokens)) {
      const { file, name } = places.get(handler.endpoint)!;
      const type = `typeof import(${JSON.stringify(join(root, file))}).${name}`;
      const post = (body: Body) => probe(world, handler, body, token);
      for (const body of await bodiesOf(linesOf(handler), world.own, body => world.temporarily(() => post(body)))) {
        const send = async () => {
          const before = changes();
          const { sent: _, ...response } = (await post(body)).response;
          if (!response.error) checks.set(`check<${type}>(${JSON.stringify(response)});`, handler.path);
          return changes() !== before;
        };
        requests.push({ file, send, writes: await world.temporarily(send) });
      }
    }
  // What a form has stored can differ from the fixtures' rows, so the feature's lists are read again after each save.
  for (const { file, send } of requests.filter(({ writes }) => writes))
    await world.temporarily(async () => {
      await send();
      for (const other of requests) if (other.file === file && !other.writes) await other.send();
    });
  return checks;
}

/** A response may have more fields than its type names, so every record of the type is opened for others. */
const declarations = `
type Open<Type> = Type extends readonly unknown[] ? { [Key in keyof Type]: Open<Type[Key]> }
  : Type extends object ? { [Key in keyof Type]: Open<Type[Key]> } & { [key: string]: unknown }
  : Type;
declare function check<Endpoint extends { types?: { response: unknown } }>(
  response: Open<NonNullable<Endpoint['types']>['response']>,
): void;
export {};`;

/** The compiler's errors in these lines. */
function compile(lines: string[]) {
  const folder = mkdtempSync(join(tmpdir(), 'orvella-'));
  const compilerOptions = { typeRoots: [join(root, 'node_modules/@types')] };
  const project = { extends: join(root, 'tsconfig.json'), compilerOptions, include: [], files: ['responses.ts'] };
  writeFileSync(join(folder, 'tsconfig.json'), JSON.stringify(project));
  writeFileSync(join(folder, 'responses.ts'), lines.join('\n') + declarations);
  const command = [join(root, 'node_modules/typescript/bin/tsc'), '--project', folder, '--pretty', 'false'];
  const { status, stdout, stderr } = spawnSync(process.execPath, command, { encoding: 'utf8' });
  rmSync(folder, { recursive: true });
  if (status !== 0 && !stdout) throw new Error(`The compiler did not run: ${stderr}`);
  // The details of an error follow it on indented lines.
  return stdout.split(/\n(?!\s)/).filter(Boolean);
}

test('each response is what its type says', async () => {
  const checks = await checksOfResponses();
  const lines = [...checks.keys()];
  const faults = compile(lines).map(error => {
    const [, line, column, text] = /responses\.ts\((\d+),(\d+)\): error \w+: ([^]*)/.exec(error) ?? [];
    if (!text) return error;
    const check = lines[Number(line) - 1];
    const [, field] = /^"(.+?)":/.exec(check.slice(Number(column) - 1)) ?? [];
    const reason = text
      .replace(/'[({][^']*'/g, '…')
      .replace(/Type … is not assignable to type …\.\s+| in type … but required in type …/g, '');
    return `${checks.get(check)}: ${field ? `${field}: ` : ''}${reason}`;
  });
  assert.deepEqual([...new Set(faults)], []);
});
