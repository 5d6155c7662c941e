import {
  DOCUMENT_DELETE_URL,
  DOCUMENT_LIST_URL,
  DOCUMENT_SAVE_URL,
  DOCUMENT_USER_DELETE_URL,
  DOCUMENT_USER_LIST_URL,
  DOCUMENT_USER_SAVE_URL,
  DOCUMENT_USER_UNIT_LIST_URL,
} from '../../protocol/facilities/documents.ts';
import { Files, storeFile, UploadedFile } from '../core/documents/files.ts';
import { Notifications } from '../core/messages/notify.ts';
import { access } from '../scenarios/access.ts';
import { fixture, type SocietyScope } from '../scenarios/fixtures.ts';
import { documentFolder, Documents, type DocumentRow } from './document-records.ts';

const content = '%PDF-1.4';

function document({ db, society, tag }: SocietyScope, given: Partial<DocumentRow>) {
  const file = storeFile(db, documentFolder, new UploadedFile('paper.pdf', Buffer.from(content)), 'documents');
  return db.insert(Documents, { society_id: society.id, name: `${tag} paper`, file, ...given });
}
const byeLaws = fixture('society', scope => document(scope, { category_id: 1, is_public: 1 }));
const deed = fixture('home', home => document(home, { category_id: 101, unit_id: home.unit.id }));

/** No wing limit applies to documents. */
const otherWing = {
  shows: ['data', 'total', 'message', 'error', 'member_category'],
  changes: [Documents, Files, Notifications],
};
const upload = { name: 'Minutes', attachment: new File([content], 'minutes.pdf') };

access('admin', DOCUMENT_LIST_URL, 95);
access('user', DOCUMENT_LIST_URL, 54);
access('admin', DOCUMENT_USER_LIST_URL, 95, { otherWing });
access('admin', DOCUMENT_USER_UNIT_LIST_URL, 95, { sample: ({ unit }) => ({ unit_id: unit.id }), otherWing });
access('admin', DOCUMENT_SAVE_URL, 91, { sample: () => ({ ...upload, category_id: 2, is_public: 1 }), otherWing });
access('admin', DOCUMENT_SAVE_URL, 93, { sample: ({ get }) => ({ id: get(byeLaws), name: 'Rules', category_id: 1 }) });
access('admin', DOCUMENT_USER_SAVE_URL, 91, {
  sample: ({ unit }) => ({ ...upload, category_id: 102, unit_id: unit.id }),
  otherWing,
});
access('admin', DOCUMENT_USER_SAVE_URL, 93, {
  sample: ({ get }) => ({ id: get(deed), name: 'Deed', category_id: 101 }),
});
for (const endpoint of [DOCUMENT_DELETE_URL, DOCUMENT_USER_DELETE_URL])
  access('admin', endpoint, 150, { sample: ({ get }) => ({ id: get(deed) }), otherWing });
