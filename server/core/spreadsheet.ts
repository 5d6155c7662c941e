import writeExcelFile from 'write-excel-file/node';
import { format } from '../../protocol/dates.ts';
import { paise } from '../../protocol/values.ts';
import { hasTime, isHeading, show, type Cell, type Table } from './document-content.ts';

/** In characters; longer texts are wrapped. */
const widestColumn = 60;

export async function writeSpreadsheet(sheets: Record<string, Table>): Promise<Uint8Array> {
  const data = Object.entries(sheets).map(([sheet, table]) => {
    const { columns, rows, totals = [], heading = [] } = table;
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
        ...heading.map((value, at) => [{ value, type: String, fontWeight: at ? undefined : ('bold' as const) }]),
        strongRow(columns),
        ...rows.map(row => (isHeading(row, table) ? strongRow(row) : row.map(valueOf))),
        ...totals.map(strongRow),
      ],
    };
  });
  return writeExcelFile(data).toBuffer();
}

/** The cell as a value of its own kind. A text stays a text, also one that looks like a formula. */
function valueOf(cell: Cell) {
  if (cell == null || cell === '') return null;
  if (typeof cell === 'string')
    return { value: cell, type: String, wrap: cell.length > widestColumn || cell.includes('\n') };
  if (typeof cell === 'number') return { value: cell };
  if ('rupees' in cell) return { value: paise(cell.rupees) / 100, format: '"Rs "#,##0.00;"Rs "-#,##0.00' };
  const utc = format(cell.date, 'YYYY-MM-DDTHH:mmZ');
  return utc ? { value: new Date(utc), format: hasTime(cell.date) ? 'dd mmm yyyy h:mm AM/PM' : 'dd mmm yyyy' } : null;
}
