import { numbered } from '../../protocol/options.ts';
import { table, types, type Row } from '../core/database/schema.ts';
import { Societies, Units } from '../core/society/records.ts';

export const documentFolder = '/storage/document/';

export const Documents = table(
  'documents',
  {
    id: types.id,
    society_id: types.of(Societies),
    /** Null for the society's own documents. */
    unit_id: types.maybe(Units),
    name: types.text,
    notes: types.text,
    category_id: types.integer,
    is_public: types.flag,
    expired_date: types.text,
    file: types.text,
    uploaded_at: types.text,
    updated_name: types.text,
  },
  { indexes: ['society_id, unit_id', 'unit_id'] },
);
export type DocumentRow = Row<typeof Documents>;

// The two lists share no id.
export const society_category = numbered(1, [
  'Registration and Bye-laws',
  'Minutes',
  'Audit and Accounts',
  'Insurance',
  'Contracts',
  'Licences and Certificates',
  'Plans',
  'Forms',
  'Other',
]);

export const member_category = numbered(101, [
  'Sale Deed',
  'Share Certificate',
  'Rent Agreement',
  'Police Verification',
  'Identity Proof',
  'Nomination',
  'No Objection Certificate',
  'Other',
]);
