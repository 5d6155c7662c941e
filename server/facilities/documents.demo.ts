import { storeFile, UploadedFile } from '../core/documents/files.ts';
import type { Demo } from '../scenarios/demo.ts';
import { documentFolder, Documents } from './document-records.ts';

/** One page with a title. It is written by hand, because the PDF library would slow down the start of the demo. */
function paper(title: string) {
  const text = `BT /F1 24 Tf 72 740 Td (${title}) Tj ET`;
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>',
    `<< /Length ${text.length} >>\nstream\n${text}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>',
  ];
  let [body, index] = ['%PDF-1.4\n', 'xref\n0 6\n0000000000 65535 f \n'];
  for (const [at, object] of objects.entries()) {
    index += `${String(body.length).padStart(10, '0')} 00000 n \n`;
    body += `${at + 1} 0 obj\n${object}\nendobj\n`;
  }
  const trailer = `trailer\n<< /Size 6 /Root 1 0 R >>\nstartxref\n${body.length}\n%%EOF\n`;
  return new UploadedFile('paper.pdf', Buffer.from(body + index + trailer));
}

export default function documents({ db, meadows, members: { owner, tenant }, daysAgo }: Demo) {
  for (const document of [
    { name: 'Bye-laws', category_id: 1, is_public: 1, notes: 'As amended at the last general meeting.' },
    { name: 'Fire Safety Certificate', category_id: 6, is_public: 1, expired_date: daysAgo(9).today },
    { name: 'Lift Maintenance Contract', category_id: 5, expired_date: daysAgo(-200).today },
    { name: 'Share Certificate', category_id: 102, unit_id: owner.unit_id, is_public: 1 },
    {
      name: 'Rent Agreement',
      category_id: 103,
      unit_id: tenant.unit_id,
      is_public: 1,
      expired_date: daysAgo(-140).today,
    },
    { name: 'Police Verification', category_id: 104, unit_id: tenant.unit_id },
  ]) {
    const file = storeFile(db, documentFolder, paper(document.name), 'documents');
    db.insert(Documents, {
      society_id: meadows.id,
      file,
      uploaded_at: daysAgo(9).now,
      updated_name: 'Dev Malhotra',
      ...document,
    });
  }
}
