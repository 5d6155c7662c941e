import { BILL_ITEM_SAVE_URL, BILL_TYPE_ITEM_LIST_URL } from '../../protocol/billing/item-templates.ts';
import { book } from '../money/money.fixture.ts';
import { access } from '../scenarios/access.ts';
import { fixture, type HomeScope } from '../scenarios/fixtures.ts';
import { ItemTemplates } from './item-records.ts';

const item = fixture('society', ({ db, society, tag }) =>
  db.insert(ItemTemplates, { society_id: society.id, name: `${tag} item`, type: 1, owner_price: 100_00 }),
);

export const sampleLine = ({ get }: Pick<HomeScope, 'get'>) => ({
  name: 'Lift',
  type: 1,
  amount: '100',
  rent_amount: '120',
  balancesheet_id: get(book).id,
  ledger_account_id: get(book).income,
});

access('admin', BILL_TYPE_ITEM_LIST_URL, [28, 47], { sample: ({ get }) => ({ balancesheet_id: get(book).id }) });
access('admin', BILL_ITEM_SAVE_URL, [28, 47], { sample: home => ({ ...sampleLine(home), id: home.get(item) }) });
access('admin', BILL_ITEM_SAVE_URL, [28, 47], { sample: home => ({ ...sampleLine(home), validate: 'true' }) });
