import assert from 'node:assert/strict';
import { test } from 'node:test';
import { deflateSync } from 'node:zlib';
import { png, readDocument, readPdf, unzip, type PdfText } from '../../testing-documents.ts';
import { pageSpreadsheet, pdf, qrPicture, spreadsheet, tableOf, type Cell, type Page } from './documents.ts';
import { fonts, runsOf } from './fonts.ts';

const society = { name: 'Shanti Vihar', address: 'Sector 21, Navi Mumbai' };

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
  table.totals = [{ Unit: 'Total', Due: { rupees: 18750000 } }];
  const list: Page = { society, title: 'Members', body: [table] };
  const note: Page = { society, title: 'Note', picture: await qrPicture('A-101'), body: [{ text: 'Thank you.' }] };
  const sheets = readPdf(await pdf([list, note]));

  const last = sheets.pop()!;
  assert.deepEqual([last.pictures, last.texts.at(-1)!.text], [1, 'Page 1 of 1']);
  assert.ok(sheets.length > 5);
  const all = sheets.flatMap(({ texts, width }, at) => {
    const head = texts.findIndex(({ text }) => text === 'Unit');
    const numbered = texts.splice(-2);
    assert.equal(numbered[1].text, `Page ${at + 1} of ${sheets.length}`);
    assert.deepEqual([head === 0, texts[head].bold, texts[head + 3].bold], [at > 0, true, false]);
    for (const one of texts) {
      const isCrossed = (other: PdfText) => other.y === one.y && other.x > one.x && other.x < one.right;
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

test('amounts and dates are written as people read them; what is empty is left out', async () => {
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
  const [{ texts }] = readPdf(await pdf({ society, title: 'Facts', facts }));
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
  const table = {
    columns: ['Text', 'Number', 'Due', 'Date'],
    rows,
    totals: [{ Text: 'Total', Number: 6, Due: { rupees: 1250.8 } }],
  };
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

test('a total that names no column fails, since its amount would be missing', async () => {
  const table = { columns: ['Unit', 'Due'], rows: [], totals: [{ Unit: 'Total', Dues: { rupees: 1250 } }] };
  await assert.rejects(spreadsheet({ Dues: table }), /"Dues"/);
});

test('a name pasted from a word processor, or cut inside an emoji, leaves its spreadsheet readable', async () => {
  const table = { columns: ['Name'], rows: [['Soft\vbreak\u0001']] };
  const body = ['City\vBank', `${'x'.repeat(28)}🙏`].map(title => ({ ...table, title }));
  const files = unzip(await pageSpreadsheet({ society, title: 'Bank Book', body }));
  assert.match(files['xl/sharedStrings.xml'], />Soft break</);
  const workbook = files['xl/workbook.xml'];
  const names = [...workbook.matchAll(/<sheet [^>]*name="(.*?)"/g)].map(([, name]) => name);
  assert.deepEqual(names, ['1 City Bank', `2 ${'x'.repeat(28)}`]);
  assert.deepEqual(
    [...workbook.matchAll(/>'(.*?)'!/g)].map(([, name]) => name),
    names,
  );
});

test('emoji and other scripts are printed between the letters around them, each with a font that has them', async () => {
  const bytes = await pdf({ society, title: 'Note', body: [{ text: 'Fixed 🙏🏽 ધન્યવાદ 2' }] });
  assert.deepEqual(readDocument(bytes).slice(3, -2), ['Fixed ', '🙏🏽', ' ', 'ધન્યવાદ', ' 2']);

  const thanks = 'धन्यवाद ধন্যবাদ ધન્યવાદ ਧੰਨਵਾਦ ಧನ್ಯವಾದ നന്ദി ଧନ୍ୟବାଦ நன்றி ధన్యవాదాలు';
  const glyphs = runsOf(thanks, 'regular').flatMap(({ run, font }) => fonts[font].layout(run).glyphs);
  // A font's first glyph is the box for what it lacks.
  assert.equal(
    glyphs.some(({ id }) => id === 0),
    false,
  );
  const lastSign = (word: string) => fonts['regular Bengali'].layout(word).glyphs.at(-1)!.id;
  assert.deepEqual(['মোহন', 'অনির্ব'].map(lastSign), ['ন', 'র্ব'].map(lastSign));
});

test('a word is broken only where it is wider than its column', async () => {
  const [type, long] = ['Two-Wheeler '.repeat(2), `${'i'.repeat(80)} `.repeat(4)];
  const table = { columns: [...'123456'], rows: [[type, type, type, type, type, long]] };
  const texts = readDocument(await pdf({ society, title: 'Note', body: [table] }));
  assert.equal(texts.filter(text => text.trim() === 'Two-Wheeler').length, 10);
});

test('thousands of letters without width hold nobody up', { timeout: 30_000 }, async () => {
  const text = `${'W'.repeat(99)}${'\u200b'.repeat(9000)}${'W'.repeat(99)}`;
  const bytes = await pdf({ society, title: 'Note', body: [{ text }] });
  assert.equal(readDocument(bytes).join('').match(/W/g)?.length, 198);
});

test('a damaged or huge picture is left out of a PDF, which stays whole', async () => {
  const filter = (kind: number) => deflateSync(new Uint8Array(9).fill(kind));
  const sound = png(2, 1, filter(0));
  const palette = Buffer.concat([Buffer.from('00200000', 'hex'), Buffer.from('PLTE'), new Uint8Array(0x200004)]);
  const cases: [string, Uint8Array, number][] = [
    ['sound', sound, 1],
    ['with the rest of a longer file', Buffer.concat([sound, Buffer.alloc(9, 255)]), 1],
    ['with a palette of 2 MB', Buffer.concat([sound.subarray(0, 33), palette, sound.subarray(33)]), 0],
    ['with an unknown filter', png(2, 1, filter(9)), 0],
    ['cut off', new Uint8Array([0xff, 0xd8, 0xff, 1]), 0],
    ['of 144 megapixels', png(12_000, 12_000, filter(0)), 0],
    ['of 255 bits a colour', png(2, 1, filter(0)).fill(255, 24, 25), 0],
    ['with more pixels than it names', png(2, 1, deflateSync(new Uint8Array(101_000_000), { level: 1 })), 0],
  ];
  for (const [name, picture, pictures] of cases) {
    const bytes = await pdf({ society, title: 'Note', picture, body: [{ text: 'Thank you.' }] });
    assert.match(Buffer.from(bytes).toString('latin1'), /%%EOF\s*$/, name);
    assert.equal(readPdf(bytes)[0].pictures, pictures, name);
  }
});

test('nobody waits for a QR code behind long lists and texts', async () => {
  await qrPicture('A-101');
  const list = { columns: ['Message'], rows: Array.from({ length: 500 }, () => ['Water '.repeat(300)]) };
  const written: string[] = [];
  const write = async (name: string, bytes: Promise<Uint8Array>) => void (await bytes, written.push(name));
  await Promise.all([
    write('spreadsheet', spreadsheet({ list })),
    write('PDF', pdf({ society, title: 'Units', body: [list] })),
    write('QR code', qrPicture('A-102')),
  ]);
  assert.equal(written[0], 'QR code');
});
