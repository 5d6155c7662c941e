import type { Blob } from 'node:buffer';
import type { Stream } from 'node:stream';
import writeExcelFile, { type Feature } from 'write-excel-file/node';
import { format } from '../../../protocol/dates.ts';
import { paise } from '../../../protocol/values.ts';
import { hasTime, holdsNumbers, isHeading, show, totalRows, type Cell, type Table } from './document-content.ts';

/** In characters; longer texts are wrapped. */
const widestColumn = 60;

export async function writeSpreadsheet(sheets: Record<string, Table>): Promise<Uint8Array> {
  const data = Object.entries(sheets).map(([sheet, table]) => {
    const { columns, rows, heading = [] } = table;
    const totals = totalRows(table);
    const strongRow = (row: Cell[]) => row.map(cell => ({ ...valueOf(cell), fontWeight: 'bold' as const }));
    return {
      sheet,
      stickyRowsCount: heading.length + 1,
      columns: columns.map((title, at) => {
        const longest = [...rows, ...totals].reduce(
          (length, row) => Math.max(length, show(row[at]).length),
          title.length,
        );
        return { width: Math.min(longest * 1.1 + 2, widestColumn) };
      }),
      data: [
        ...heading.map((value, at) => [
          { value: show(value), type: String, fontWeight: at ? undefined : ('bold' as const) },
        ]),
        strongRow(columns).map((title, at) => ({ ...title, align: holdsNumbers(table, at) ? 'right' : undefined })),
        ...rows.map(row => (isHeading(row, table) ? strongRow(row) : row.map(valueOf))),
        ...totals.map(strongRow),
      ],
    };
  });
  // In a file that names no font, LibreOffice mixes two.
  return writeExcelFile(data, { fontFamily: 'Arial', fontSize: 10, features: [printSetup(sheets)] }).toBuffer();
}

/** A printed sheet is as wide as an A4 page, repeats its column titles, and has page numbers. */
function printSetup(sheets: Record<string, Table>): Feature<Stream | Buffer | Blob> {
  const tables = Object.values(sheets);
  const titles = Object.keys(sheets).map((name, at) => {
    const row = (tables[at].heading?.length ?? 0) + 1;
    const quoted = name.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll("'", "''");
    return `<definedName name="_xlnm.Print_Titles" localSheetId="${at}">'${quoted}'!$${row}:$${row}</definedName>`;
  });
  const page = ({ columns }: Table) =>
    `<pageSetup paperSize="9" fitToHeight="0" orientation="${columns.length > 5 ? 'landscape' : 'portrait'}"/>` +
    '<headerFooter><oddFooter>&amp;RPage &amp;P of &amp;N</oddFooter></headerFooter>';
  return {
    files: {
      transform: {
        'xl/workbook.xml': {
          transform: xml => xml.replace('<definedNames/>', () => `<definedNames>${titles.join('')}</definedNames>`),
        },
        'xl/worksheets/sheet{id}.xml': {
          transform: (xml, _, { sheetIndex }) =>
            xml
              .replace(/<worksheet [^>]*>/, '$&<sheetPr><pageSetUpPr fitToPage="1"/></sheetPr>')
              .replace('</worksheet>', `${page(tables[sheetIndex])}</worksheet>`),
        },
      },
    },
  };
}

/** The cell as a value of its own kind. A text stays a text, also one that looks like a formula. */
function valueOf(cell: Cell) {
  if (cell == null || cell === '') return null;
  if (typeof cell === 'string')
    return { value: show(cell), type: String, wrap: cell.length > widestColumn || cell.includes('\n') };
  if (typeof cell === 'number') return { value: cell };
  if ('rupees' in cell) return { value: paise(cell.rupees) / 100, format: '"Rs "#,##0.00;"Rs "-#,##0.00' };
  const utc = format(cell.date, 'YYYY-MM-DDTHH:mmZ');
  const pattern = hasTime(cell.date) ? 'dd mmm yyyy h:mm AM/PM' : 'dd mmm yyyy';
  return utc ? { value: new Date(utc), format: pattern, align: 'left' as const } : null;
}
