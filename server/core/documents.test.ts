import assert from 'node:assert/strict';
import { test } from 'node:test';
import { inflateSync } from 'node:zlib';
import { unzip } from '../testing.ts';
import { pdf, qrPicture, spreadsheet, tableOf, type Cell, type Page } from './documents.ts';
import { fonts } from './fonts.ts';

const society = { name: 'Shanti Vihar', address: 'Sector 21, Navi Mumbai' };

type Written = { text: string; x: number; right: number; y: number; bold: boolean };
type Sheet = { width: number; texts: Written[]; pictures: number };

/** The sheets of a PDF with their texts as a reader shows them. */
function read(bytes: Uint8Array): Sheet[] {
  const file = Buffer.from(bytes).toString('latin1');
  const objects = Object.fromEntries(
    [...file.matchAll(/^(\d+) 0 obj\n(.*?)^endobj/gms)].map(([, id, body]) => [id, body]),
  );
  const object = (id: string) => objects[id];
  const content = (id: string) =>
    inflateSync(Buffer.from(object(id).split(/^stream\n/m)[1], 'latin1')).toString('latin1');
  const linked = (body: string, key: string) => new RegExp(`/${key} (\\d+) 0 R`).exec(body)![1];

  const lettersOf = (font: string) => {
    const ranges = content(linked(font, 'ToUnicode')).matchAll(/^<(....)> <....> \[(.*)\]/gm);
    return Object.fromEntries(
      [...ranges].flatMap(([, first, letters]) =>
        letters.split(' ').map((letter, at) => {
          const units = letter.match(/[\da-f]{4}/g)!.map(unit => parseInt(unit, 16));
          return [parseInt(first, 16) + at, String.fromCharCode(...units)];
        }),
      ),
    );
  };
  const writtenWith = (name: string, resources: string) => {
    const font = object(linked(resources, name));
    return { bold: font.includes('Bold'), letters: lettersOf(font) };
  };
  return Object.values(objects)
    .filter(body => body.includes('/Type /Page\n'))
    .map(page => {
      const resources = object(linked(page, 'Resources'));
      const drawn = content(linked(page, 'Contents'));
      const texts = [...drawn.matchAll(/1 0 0 1 (\S+) (\S+) Tm\n\/(\w+) (\S+) Tf\n\[(.*)\] TJ/g)];
      return {
        width: Number(/MediaBox \[0 0 (\S+)/.exec(page)![1]),
        pictures: [...drawn.matchAll(/ Do$/gm)].length,
        texts: texts.map(([, x, y, name, size, codes]) => {
          const { bold, letters } = writtenWith(name, resources);
          const text = [...codes.matchAll(/<(\w+)>/g)]
            .flatMap(([, run]) => run.match(/..../g)!.map(code => letters[parseInt(code, 16)]))
            .join('');
          const font = bold ? fonts.bold : fonts.regular;
          const width = (font.layout(text.trimEnd()).advanceWidth / font.unitsPerEm) * Number(size);
          return { text, x: Number(x), right: Number(x) + width, y: Number(y), bold };
        }),
      };
    });
}

test('a long list keeps every text on the paper, under its head on each sheet', async () => {
  const remarks = [
    '',
    'Pays by cheque',
    'wordwithoutend'.repeat(40),
    'The lift stands still again. '.repeat(250) + 'End',
  ];
  const members = Array.from({ length: 150 }, (_, at) => ({ unit: `A-${101 + at}`, remark: remarks[at % 50] ?? '' }));
  const table = tableOf(members, {
    Unit: member => member.unit,
    Remark: member => member.remark,
    Due: () => ({ rupees: 125000 }),
  });
  const list: Page = { society, title: 'Members', body: [{ ...table, totals: [['Total', '', { rupees: 18750000 }]] }] };
  const note: Page = { society, title: 'Note', picture: await qrPicture('A-101'), body: [{ text: 'Thank you.' }] };
  const sheets = read(pdf([list, note]));

  const last = sheets.pop()!;
  assert.deepEqual([last.pictures, last.texts.at(-1)!.text], [1, 'Page 1 of 1']);
  assert.ok(sheets.length > 5);
  const all = sheets.flatMap(({ texts, width }, at) => {
    const head = texts.findIndex(({ text }) => text === 'Unit');
    const numbered = texts.splice(-2);
    assert.equal(numbered[1].text, `Page ${at + 1} of ${sheets.length}`);
    assert.deepEqual([head === 0, texts[head].bold, texts[head + 3].bold], [at > 0, true, false]);
    for (const one of texts) {
      const isCrossed = (other: Written) => other.y === one.y && other.x > one.x && other.x < one.right;
      const isOnPaper = one.x > 40 && one.right < width - 40 && one.y > 40;
      assert.ok(isOnPaper && !texts.some(isCrossed), `"${one.text}" on sheet ${at + 1}`);
    }
    return texts.slice(head + 3);
  });
  const column = all.find(({ text }) => text === remarks[1])!.x;
  const written = all.filter(({ x }) => x === column).map(({ text }) => text);
  assert.equal(written.join(''), members.map(({ remark }) => remark).join(''));
  assert.equal(all.at(-1)!.text, 'Rs 1,87,50,000.00');
});

test('amounts and dates are written as people read them; what is empty is left out', () => {
  const cases: [Cell, string?][] = [
    [{ rupees: 0.1 + 0.2 }, 'Rs 0.30'],
    [{ rupees: 0.3 - 0.1 - 0.2 }, 'Rs 0.00'],
    [{ rupees: '1250' }, 'Rs 1,250.00'],
    [{ rupees: -125000.5 }, 'Rs -1,25,000.50'],
    [{ date: '2026-04-01' }, '01 Apr 2026'],
    [{ date: '2026-04-01 00:05:00' }, '01 Apr 2026 12:05 AM'],
    [{ date: '0000-00-00' }],
    [0, '0'],
    [null],
    [''],
  ];
  const facts = Object.fromEntries(cases.map(([cell], at) => [`Fact ${at}`, cell]));
  const [{ texts }] = read(pdf({ society, title: 'Facts', facts }));
  const expected = cases.flatMap(([, text], at) => (text ? [`Fact ${at}`, text] : []));
  assert.deepEqual(
    texts.slice(3, -2).map(({ text }) => text),
    expected,
  );
});

test('a spreadsheet keeps numbers, dates and texts what they are', async () => {
  const rows: Cell[][] = [
    ['=1+1', 7, { rupees: 0.1 + 0.2 }, { date: '2026-04-01 18:00:00' }],
    ['+91 98200 <b>&', null, { rupees: '1250.50' }, { date: '0000-00-00' }],
    ['Wing B'],
    ['0042', -1, '', { date: '2026-04-01' }],
  ];
  const table = { columns: ['Text', 'Number', 'Due', 'Date'], rows, totals: [['Total', 6, { rupees: 1250.8 }]] };
  const files = unzip(await spreadsheet({ Members: table, 'Vehicles & more': { columns: ['Number'], rows: [] } }));
  const texts = [...files['xl/sharedStrings.xml'].matchAll(/<t[^>]*>(.*?)<\/t>/g)].map(([, text]) => text);
  const sheet = files['xl/worksheets/sheet1.xml'];
  const written = sheet
    .split('</row>')
    .map(row =>
      [...row.matchAll(/<c([^>]*)><v>(.*?)<\/v>/g)].map(([, kind, value]) =>
        kind.includes('t="s"') ? texts[Number(value)] : Number(value),
      ),
    );
  assert.deepEqual(written.slice(0, -1), [
    ['Text', 'Number', 'Due', 'Date'],
    ['=1+1', 7, 0.3, 46113.75],
    ['+91 98200 &lt;b&gt;&amp;', 1250.5],
    ['Wing B'],
    ['0042', -1, 46113],
    ['Total', 6, 1250.8],
  ]);
  assert.match(sheet, /ySplit="1".*state="frozen"/);
  assert.match(files['xl/workbook.xml'], /name="Members".*name="Vehicles &amp; more"/);
});
