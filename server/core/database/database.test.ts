/*
 * Checks the database layer against real SQLite databases, in memory or in a temporary file:
 * constraints, references, bound values, transactions, migrations, and the comparison of an
 * existing file with its declarations. A test takes fresh declarations from tills(), may alter
 * them, and only then opens a database, since opening is what applies or refuses them. Tests of
 * existing data start from filledFile(), whose receipts of 120 and 35 are the source of the totals
 * expected later.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test, type TestContext } from 'node:test';
import { openDatabase } from './database.ts';
import { createSchema, types, type Schema } from './schema.ts';
import { anyOf, sql, when } from './sql.ts';

/**
 * Builds a new schema on each call, so a test can change its tables without touching another's.
 * The trigger adds every new receipt to its till's total, so the limit of 1000 on a till also
 * limits its receipts.
 */
function tills() {
  const schema = createSchema();
  const Tills = schema.table('tills', { id: types.id, total: types.amount }, { checks: ['total <= 1000'] });
  // The default note holds a quote, an open parenthesis and a comma, which would trip up naive
  // quoting or splitting of the table's SQL.
  const Receipts = schema.table(
    'receipts',
    { id: types.id, till_id: types.of(Tills), amount: types.amount, note: types.textOr("it's (a, b") },
    {
      indexes: ['till_id where amount > 0'],
      triggers: {
        sum: 'after insert on receipts begin update tills set total = total + new.amount where id = new.till_id; end',
      },
    },
  );
  const Notes = schema.table('notes', { id: types.id, till_id: types.of(Tills, 'cascade') });
  return { schema, Tills, Receipts, Notes };
}

/** A database file with two tills and two receipts, whose third receipt was deleted. */
function filledFile(t: TestContext) {
  const folder = mkdtempSync(join(tmpdir(), 'orvella-'));
  t.after(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'tills.db');
  const { schema, Tills, Receipts, Notes } = tills();
  const db = openDatabase(file, schema);
  for (const amount of [120, 35]) {
    const till_id = db.insert(Tills, {});
    db.insert(Receipts, { till_id, amount, note: `by Asha` });
    db.insert(Notes, { till_id });
  }
  // Uses up id 3, so that a later test can tell whether a rebuilt table still remembers it. Its
  // amount is left at the default, so the total of till 1 stays 120.
  db.delete(Receipts, db.insert(Receipts, { till_id: 1 }));
  db.close();
  return file;
}

/**
 * Rows of node:sqlite have no prototype, and the strict deepEqual compares prototypes, so they are
 * copied into ordinary objects.
 */
const plain = (rows: unknown[]) => rows.map(row => ({ ...(row as object) }));

test('a table takes only what its declaration allows, by type and at run time', () => {
  const { schema, Tills, Receipts } = tills();
  const db = openDatabase(':memory:', schema);
  const till_id = db.insert(Tills, {});
  // The till is valid, so only the odd key can make the insert fail. Pasted into the SQL as it is,
  // it would close the column list and comment out the rest.
  const stray = { till_id, 'amount) --': 1 };
  assert.throws(() => db.insert(Receipts, { till_id, amount: 12.5 }), /cannot store REAL/);
  // @ts-expect-error An amount is no text.
  assert.throws(() => db.insert(Receipts, { till_id, amount: '1,200.00' }), /cannot store TEXT/);
  // @ts-expect-error The till is required.
  assert.throws(() => db.insert(Receipts, { amount: 1 }), /NOT NULL/);
  // @ts-expect-error There is no such column.
  assert.throws(() => db.insert(Receipts, stray), /has no column/);
  // The receipt itself has no limit: its trigger raises the till's total to 1001, and the till's
  // check then refuses the whole insert.
  assert.throws(() => db.insert(Receipts, { till_id, amount: 1001 }), /CHECK/);
  assert.throws(() => db.insert(Receipts, { till_id: 9 }), /FOREIGN KEY/);
  // No refused insert left a receipt behind, nor a change to the total by way of the trigger.
  assert.deepEqual([db.findAll(Receipts, {}), db.get(Tills, till_id).total], [[], 0]);
});

test('a row that is referred to stays, unless the reference cascades', () => {
  const { schema, Tills, Receipts, Notes } = tills();
  const db = openDatabase(':memory:', schema);
  const till_id = db.insert(Tills, {});
  db.insert(Notes, { till_id });
  const receipt = db.insert(Receipts, { till_id, amount: 5 });
  assert.throws(() => db.delete(Tills, till_id), /can't be deleted/);
  // Cascading references are reported too, although only the receipt keeps the till from being
  // deleted.
  assert.deepEqual(db.referrers(Tills, [till_id]), [Receipts, Notes]);
  db.delete(Receipts, receipt);
  db.delete(Tills, till_id);
  assert.deepEqual(db.findAll(Notes, {}), []);
});

test('fragments keep their values bound and in order, and queries call declared functions', t => {
  const { schema } = tills();
  schema.sqlFunction('doubled', (amount: number) => 2 * amount);
  const db = openDatabase(filledFile(t), schema);
  // Values come from the outer text and from nested fragments, and must be bound in the order of
  // their places: 1, the ids, the note, then 0.
  const total = (note: string, ids: number[]) =>
    db.value`
      select sum(doubled(amount)) + ${1} from receipts
      where id in ${anyOf(ids)} ${when(note, sql`and note = ${note}`)} and amount > ${0}`;
  // Both receipts give 2 * 120 + 2 * 35 + 1 = 311, the second alone 2 * 35 + 1 = 71. The last note
  // is compared as plain text and matches no row, so the sum is null, and null + 1 stays null.
  assert.deepEqual([total('', [1, 2]), total('by Asha', [2]), total("' or ''='", [1, 2])], [311, 71, null]);
});

test('a failure inside an inner transaction undoes that one alone', () => {
  const { schema, Tills } = tills();
  const db = openDatabase(':memory:', schema);
  db.transaction(() => {
    db.insert(Tills, { total: 1 });
    // The first insert is valid and the second breaks the limit of 1000, so both are undone. The
    // error is caught inside the outer transaction, which goes on to commit its own row.
    assert.throws(() => db.transaction(() => db.insert(Tills, { total: 2 }) + db.insert(Tills, { total: 2000 })));
  });
  assert.deepEqual(plain(db.findAll(Tills, {})), [{ id: 1, total: 1 }]);
});

test('a migration runs once on a filled database, and loses no row, reference or used id', t => {
  const file = filledFile(t);
  const schema = createSchema();
  const Tills = schema.table('tills', { id: types.id, total: types.amount }, { checks: ['total <= 100000'] });
  const Payers = schema.table('payers', { id: types.id, name: types.text });
  const { triggers } = tills().Receipts;
  const Receipts = schema.table(
    'receipts',
    { id: types.id, till_id: types.of(Tills), payer_id: types.of(Payers), amount: types.amount },
    { triggers },
  );
  const Notes = schema.table('notes', { id: types.id, text: types.text, till_id: types.of(Tills, 'cascade') });
  // Declared before the migration of January but due after it. Doubling first gives 120 * 2 + 1 =
  // 241 and 35 * 2 + 1 = 71; the other order would give 242 and 72.
  schema.migration('2027-02-01 cents', { run: db => db.run`update receipts set amount = amount + 1` });
  schema.migration('2027-01-01 payers', {
    rebuild: [Tills, Receipts],
    run(db) {
      db.run`insert into payers (name) select distinct substr(note, 4) from receipts`;
      db.run`update receipts set amount = amount * 2, payer_id = (select id from payers where name = substr(note, 4))`;
    },
  });

  // The second opening finds both migrations applied. Running them again would change the amounts
  // once more.
  openDatabase(file, schema).close();
  const db = openDatabase(file, schema);
  assert.deepEqual(plain(db.all`select receipts.id, amount, name from receipts join payers on payers.id = payer_id`), [
    { id: 1, amount: 241, name: 'Asha' },
    { id: 2, amount: 71, name: 'Asha' },
  ]);
  // Notes cascade with their till, so dropping the old tills table with foreign keys enforced
  // would have deleted them.
  assert.equal(db.findAll(Notes, { text: '' }).length, 2);
  // The id is 4, not 3: the rebuilt table still knows that the deleted receipt had 3.
  assert.equal(db.insert(Receipts, { till_id: 2, payer_id: 1, amount: 5000 }), 4);
  // 35 + 5000: the trigger survived the rebuild and fires once, and the new limit replaces the old
  // 1000. Rewriting the amounts left the total at 35, since the trigger acts on inserts only.
  assert.equal(db.get(Tills, 2).total, 5035);
  assert.throws(() => db.delete(Tills, 2), /can't be deleted/);
  db.close();
  assert.throws(() => openDatabase(file, tills().schema), /A newer server has applied "2027-01-01 payers"/);
});

test('a database that differs from the declarations is not opened, and not changed', t => {
  const file = filledFile(t);
  type Declared = ReturnType<typeof tills>;
  const run = (statement: Parameters<Schema['migration']>[1]['run']) => (declared: Declared) =>
    declared.schema.migration('2027-01-01 try', { run: statement });
  // Each change is paired with the error it must cause. Both receipts carry the note "by Asha", so
  // a unique index on it can't be made. The last migration deletes the notes before it fails,
  // which shows below whether its work is undone.
  const cases: [change: (declared: Declared) => unknown, message: RegExp][] = [
    [({ Receipts }) => Object.assign(Receipts.columns, { amount: types.real }), /receipts lacks "amount real/],
    [({ Receipts }) => Reflect.deleteProperty(Receipts.columns, 'note'), /receipts has "note text/],
    [({ Notes, Tills }) => Object.assign(Notes.columns, { till_id: types.of(Tills) }), /notes has .*cascade/],
    [({ Notes, Tills }) => Object.assign(Notes.columns, { other_id: types.of(Tills) }), /notes lacks "other_id/],
    [({ Tills }) => (Tills.checks = []), /tills has "check \(total <= 1000\)"/],
    [({ Receipts }) => (Receipts.unique = ['note']), /receipts_note_\w+ failed: UNIQUE/],
    [({ schema }) => schema.tables.delete('notes'), /notes is not declared/],
    [run(db => db.run`delete from tills`), /Rows of \w+ refer to rows that are gone/],
    [run(db => db.run`delete from notes` + db.run`update tills set total = 2000`), /"2027-01-01 try" failed: CHECK/],
  ];
  for (const [change, message] of cases) {
    // The file is shared by all cases but the declarations are new for each, so one change can't
    // cause the next one's error.
    const declared = tills();
    change(declared);
    assert.throws(() => openDatabase(file, declared.schema), message);
  }
  const { schema, Tills, Notes } = tills();
  const db = openDatabase(file, schema);
  assert.deepEqual([db.findAll(Tills, {}).length, db.findAll(Notes, {}).length], [2, 2]);
});

test('a changed trigger and a new column reach an existing database without a migration', t => {
  const file = filledFile(t);
  const { schema, Tills, Receipts } = tills();
  Receipts.triggers = { sum: Receipts.triggers!.sum.replace('new.amount', '1') };
  Object.assign(Tills.columns, { is_open: types.flag });
  const db = openDatabase(file, schema);
  db.insert(Receipts, { till_id: 2, amount: 500 });
  // The replaced trigger adds 1 whatever the amount: 35 + 1 = 36. The old one would give 535, both
  // together 536. The existing till gets the new flag's default.
  assert.deepEqual({ ...db.get(Tills, 2) }, { id: 2, total: 36, is_open: 0 });
});

test('a migration works with the declared triggers and indexes, and may remove what a unique index forbids', t => {
  const { schema, Tills, Receipts } = tills();
  const Totals = schema.table('totals', { note: types.text, amount: types.amount }, { unique: ['note'] });
  // The same trigger under a new name: if the old one stayed beside it, a receipt would count
  // twice.
  Receipts.triggers = { renamed: Receipts.triggers!.sum };
  Receipts.unique = ['note'];
  schema.migration('2027-01-01 totals', {
    run(db) {
      db.insert(Receipts, { till_id: 2, amount: 5 });
      db.run`
        insert into totals select note, amount from receipts where id < 3
        on conflict (note) do update set amount = amount + excluded.amount`;
      // Both old receipts share a note, so the unique index can only be made after this line has
      // set the notes apart. The index of totals, in contrast, must exist already for the conflict
      // clause above.
      db.run`update receipts set note = id`;
    },
  });
  const db = openDatabase(filledFile(t), schema);
  // 35 + 5 = 40 shows that the trigger fired once during the migration, and 120 + 35 = 155 that
  // the two equal notes were merged.
  assert.deepEqual([db.get(Tills, 2).total, db.find(Totals, {})!.amount], [40, 155]);
  assert.throws(() => db.insert(Receipts, { till_id: 2, note: '1' }), /UNIQUE/);
});

test('indexes that differ only in an operator are both made', () => {
  const { schema, Tills } = tills();
  Tills.unique = ['total where total < 9', 'total where total > 9'];
  const db = openDatabase(':memory:', schema);
  // A second 1 breaks only the first index and a second 10 only the other, so a missing index
  // would let one pair through.
  for (const total of [1, 10]) assert.throws(() => [1, 2].map(() => db.insert(Tills, { total })), /UNIQUE/);
});
