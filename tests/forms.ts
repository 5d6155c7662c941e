import { unescape } from 'node:querystring';
import icons from '@expo/vector-icons/build/vendor/react-native-vector-icons/glyphmaps/Feather.json' with { type: 'json' };
import type { Page } from 'playwright-core';
import type { ScreenName } from '../protocol/routes.ts';
import type { Database } from '../server/core/database/database.ts';
import { schema } from '../server/core/database/schema.ts';
import { tapOn } from './browser.ts';

/** What saving an unchanged form may change all the same. */
const harmless: Partial<Record<ScreenName, RegExp>> = {
  AdminDocumentManage: /^documents\.updated_name /,
  // The first save stores what has held without a row.
  AdminPGSettings: /^payment_choices\..* was undefined /,
  UserVisitorSettings: /^gate_settings\..* was undefined /,
  VendorProfileManage: /^staff_links\..* was undefined /,
};

/** Any request may write to these. */
const unrelated = ['first_responses', 'sessions', 'notifications', 'job_runs', 'files'];

/** What boxes accept, by label, type and keyboard. The others take any text. */
const accepted: [RegExp, (number: number) => string][] = [
  [/^IFSC/, number => `DEMO00012${number}`],
  [/^Vehicle Number/, number => `MH12KT51${number}`],
  [/(Mobile Number|Contact)[^,]* numeric$/, number => `90000007${number}`],
  [/Reading.* decimal$/, number => `90000${number}`],
  [/ (decimal|numeric)$/, number => `${number}`],
  [/ email $/, number => `resident${number}@example.com`],
];

/** Another number would make it another person, so one that is there stays. */
const login = /^Mobile( Number)?(, country code)?$/;

/** What the server has answered. `resend` repeats the request, if that has saved something, and `sent` is its body. */
export type Answer = { refusal?: string; resend?: () => Promise<Answer>; sent?: string };

type Form = {
  page: Page;
  db: Database;
  screen: ScreenName;
  /** It holds a stored record, so the server must take it as it is. */
  isEdit: boolean;
  /** Opens it again. `rename` turns the texts that its record had into those that it has. */
  reopen: (rename?: (text: string) => string) => Promise<unknown>;
  /** What the server has answered since the last call. */
  answers: () => Promise<Answer[]>;
};

/**
 * Saves the form as it was opened, which must change no row. Then it gives each field another value, saves and reopens it:
 * each must have kept its own, also once a colleague saves the form as it was opened before. A form for a new record is
 * refused while it is empty, so that one is only filled in.
 */
export async function tryForm({ page, db, screen, isEdit, reopen, answers }: Form) {
  const button = page.getByRole('button', { name: /^(Save|Update)$/ }).filter({ visible: true });
  const expectNone = (faults: string[], when: string) => {
    if (faults.length) throw new Error(`${screen}, ${when}: ${faults.slice(0, 5).join(' | ')}`);
  };
  async function save() {
    await tapOn(button);
    await agree(page);
    return answers();
  }
  /** Saves the form as it was opened, which must change no row. */
  async function saveUntouched(when: string, send: () => Promise<Answer[]>) {
    const before = cellsOf(db);
    const given = await send();
    const changes = changedCells(before, cellsOf(db)).filter(change => !harmless[screen]?.test(change));
    expectNone(changes, when);
    return given;
  }

  /** The answers to the form as it was opened, if it was taken. */
  let stored: Answer[] = [];
  if (await button.count())
    await undone(db, async () => {
      const given = await saveUntouched('saved as it was opened', save);
      if (isEdit) expectNone(refusalsOf(given), 'saved as it was opened');
      if (!refusalsOf(given).length) stored = given;
    });
  if (stored.length) await reopen();
  await undone(db, async () => {
    const old = await fieldsOf(page);
    const changed = await changeFields(page);
    expectNone(strayTexts(changed, await fieldsOf(page)), 'filled in');
    if (!stored.length) {
      const typed = await boxLabels(page);
      if (await button.count()) expectNone(unsentTexts(typed, changed, await save()), 'filled in and sent');
      return;
    }
    expectNone(refusalsOf(await save()), 'filled in and saved');
    const late = 'saved as it was opened before a colleague changed it';
    const resend = () => Promise.all(stored.flatMap(answer => answer.resend?.() ?? []));
    expectNone(refusalsOf(await saveUntouched(late, resend)), late);
    const names = [...old].filter(([, text]) => /\p{L}.{3}/u.test(text));
    await reopen(text => names.reduce((all, [label, name]) => all.replaceAll(name, changed.get(label) ?? name), text));
    expectNone(strayTexts(changed, await fieldsOf(page)), 'filled in, saved and opened again');
  });
}

/** Why a form was not stored. */
const refusalsOf = (given: Answer[]) =>
  given.some(({ resend }) => resend) ? given.flatMap(({ refusal }) => refusal ?? []) : ['nothing was sent'];

/** The server's own transactions become parts of this one, which leaves the demo as it was. */
async function undone(db: Database, work: () => Promise<void>) {
  db.run`begin`;
  await work().finally(() => db.run`rollback`);
}

type Texts = Map<string, string>;

/** Each value of the database, by its place. */
function cellsOf(db: Database) {
  const cells: Texts = new Map();
  for (const table of schema.tables.values())
    for (const row of unrelated.includes(table.name) ? [] : db.findAll(table, {}))
      for (const [column, value] of Object.entries(row))
        cells.set(
          `${table.name}.${column} in row ${'id' in row ? row.id : JSON.stringify(row)}`,
          JSON.stringify(value),
        );
  return cells;
}

const changedCells = (before: Texts, after: Texts) =>
  [...new Set([...before.keys(), ...after.keys()])]
    .filter(cell => before.get(cell) !== after.get(cell))
    .map(cell => `${cell} was ${before.get(cell)} and is ${after.get(cell)}`);

/** A list draws some of its boxes later, so one that is missing does not count. */
const strayTexts = (expected: Texts, found: Texts) =>
  [...found]
    .filter(([label, text]) => ![undefined, text].includes(expected.get(label)))
    .filter(([label, text]) => Number(text) !== Number(expected.get(label)))
    .map(([label, text]) => {
      const [owner] = [...expected].find(([, other]) => other === text) ?? [];
      return `"${label}" should hold "${expected.get(label)}", and has "${text}"${owner ? ` like "${owner}"` : ''}`;
    });

/** What was typed must be in a body, whether the server takes that or not. The app itself may refuse to send anything. */
function unsentTexts(typed: string[], texts: Texts, given: Answer[]) {
  const sent = given.map(answer => unescape((answer.sent ?? '').replaceAll('+', ' '))).join('\n');
  return typed
    .filter(label => sent && !new RegExp(`\\b${RegExp.escape(texts.get(label)!)}\\b`).test(sent))
    .map(label => `"${label}" was not sent as "${texts.get(label)}"`);
}

/** Answers the alerts that a tap has led to. */
async function agree(page: Page) {
  const yes = page.getByRole('alertdialog').getByRole('button', { name: /^(yes|ok)$/i });
  while (await yes.count()) await tapOn(yes);
}

const boxesOf = (page: Page) =>
  page.locator('input:not([type=date], [type=datetime-local], [readonly]), textarea').filter({ visible: true });

/** The icon that a picker ends with. */
const arrow = String.fromCodePoint(icons['chevron-down']);
const pickersOf = (page: Page) =>
  page.getByRole('button', { name: /^.+: / }).filter({ hasText: arrow }).filter({ visible: true });

const switchesOf = (page: Page) => page.getByRole('switch').filter({ visible: true });

const boxLabels = (page: Page) =>
  boxesOf(page).evaluateAll(all => (all as HTMLInputElement[]).map(({ ariaLabel }) => ariaLabel!));

/** What each box, picker and switch holds, by their labels. */
async function fieldsOf(page: Page): Promise<Texts> {
  const texts = await boxesOf(page).evaluateAll(all =>
    (all as HTMLInputElement[]).map(({ ariaLabel, value }) => [ariaLabel!, value] as const),
  );
  const choices = await pickersOf(page).evaluateAll(all =>
    all.map(({ ariaLabel }) => ariaLabel!.split(/: (.*)/s) as [string, string]),
  );
  const switches = await switchesOf(page).evaluateAll(all =>
    all.map(({ ariaLabel, ariaChecked }) => [ariaLabel!, ariaChecked === 'true' ? 'on' : 'off'] as const),
  );
  return new Map([...choices, ...switches, ...texts]);
}

/** Flips each switch, chooses something else in each picker, and types another text into each box. Returns what they hold. */
async function changeFields(page: Page) {
  const chosen = new Map<string, string>();
  for (let at = 0; at < (await switchesOf(page).count()); at++) {
    const one = switchesOf(page).nth(at);
    chosen.set((await one.getAttribute('aria-label'))!, (await one.isChecked()) ? 'off' : 'on');
    await tapOn(one);
    await agree(page);
  }
  // What a switch has shown may ask for a day.
  for (const day of await page.locator('input[type=date]').filter({ visible: true }).all())
    if (!(await day.inputValue())) {
      await day.fill('2030-01-10');
      break;
    }
  for (let at = 0; at < (await pickersOf(page).count()); at++) {
    const [label] = (await pickersOf(page).nth(at).getAttribute('aria-label'))!.split(': ');
    await tapOn(pickersOf(page).nth(at));
    const dialog = page.getByRole('dialog', { name: label, exact: true });
    await dialog.waitFor();
    const other = dialog.locator('[aria-checked=false]:not([aria-label^="All of"], [aria-label^=Select])').first();
    if (await other.count()) {
      chosen.set(label, (await other.getAttribute('aria-label'))!);
      await tapOn(other);
    }
    if (await dialog.count()) await page.keyboard.press('Escape');
    await agree(page);
  }
  const expected = await fieldsOf(page);
  // A picker of several names the others too.
  for (const [label, name] of chosen) if (!expected.get(label)?.includes(name)) expected.set(label, name);
  const boxes = await boxesOf(page).evaluateAll(all =>
    (all as HTMLInputElement[]).map(({ ariaLabel, type, inputMode }) => [ariaLabel!, `${type} ${inputMode}`]),
  );
  for (const [at, [label, kind]] of boxes.entries()) {
    const old = expected.get(label)!;
    if (old && login.test(label)) continue;
    const [, make] = accepted.find(([known]) => known.test(`${label} ${kind}`)) ?? [];
    expected.set(label, make?.(at + 60) ?? `${old} ${at + 60}`.trim());
    await boxesOf(page).nth(at).fill(expected.get(label)!);
  }
  return expected;
}
