import {
  BILL_TYPE_DELETE_URL,
  BILL_TYPE_DETAILS_URL,
  BILL_TYPE_LIST_URL,
  BILL_TYPE_NOT_REGULAR_LIST_URL,
  BILL_TYPE_NOT_REGULAR_SAVE_URL,
  BILL_TYPE_SAVE_URL,
  BILL_TYPES_SAVE_DRAFT_URL,
  GENERATE_BILL_EDIT_DETAILS,
  GENERATE_BILL_UPDATE_URL,
  GENERATE_BILL_URL,
  GENERATE_NOT_REGULAR_BILL_URL,
  GENERATE_SCHEDULE_BILL_URL,
  GROUP_GENERATE_BILL_UPDATE_URL,
} from '../../protocol/billing/bill-forms.ts';
import { issueBill } from '../money/bills.ts';
import { billed, book } from '../money/money.fixture.ts';
import { access } from '../scenarios/access.ts';
import { fixture, type HomeScope } from '../scenarios/fixtures.ts';
import { saveType } from './bill-type-records.ts';
import { readLine } from './item-records.ts';
import { sampleLine } from './item-templates.fixture.ts';

const draft = fixture('wing', work => {
  const saved = { kind: 'draft' as const, is_regular: 1, selectedItems: [work.wing.id] };
  return saveType({ ...work, member: work.wingAdmin }, { name: `${work.tag} draft` }, saved).id;
});

const special = fixture('home', work => {
  const { society, unit, tag, today, get } = work;
  const head = { society_id: society.id, book_id: get(book).id, name: `${tag} special`, selection: String(unit.id) };
  const fields = { ...head, invoice_date: today, due_date: today, lines: [readLine(sampleLine(work))] };
  return issueBill(work, fields, [unit.id]).bill.id;
});

const bill = (home: HomeScope) => ({
  id: home.get(draft),
  name: 'Lift repair',
  is_regular: 1,
  balancesheet_id: home.get(book).id,
  due_date: home.today,
  selectedItems: [home.wing.id],
  bill_item: [sampleLine(home)],
});
const single = (home: HomeScope) => ({ ...sampleLine(home), desc: 'For the lift', number_of_due_days: 15 });
const timing = { schedule_start_from: '2099-01-01', schedule_duration_month: 1, schedule_due_day_of_month: 10 };

access('admin', BILL_TYPE_LIST_URL, 28);
access('admin', BILL_TYPE_NOT_REGULAR_LIST_URL, 28);
access('admin', BILL_TYPE_DETAILS_URL, 28, { sample: ({ get }) => ({ id: get(draft), is_regular: 1 }) });
access('admin', BILL_TYPE_DETAILS_URL, 28, { sample: () => ({ is_regular: 0 }) });
access('admin', BILL_TYPES_SAVE_DRAFT_URL, 28, { sample: bill });
access('admin', BILL_TYPE_SAVE_URL, 28, { sample: single });
access('admin', BILL_TYPE_NOT_REGULAR_SAVE_URL, 28, { sample: single });
access('admin', BILL_TYPE_DELETE_URL, 28, { sample: ({ get }) => ({ id: get(draft) }) });
access('admin', GENERATE_BILL_URL, 28, { sample: bill });
access('admin', GENERATE_NOT_REGULAR_BILL_URL, 28, {
  sample: home => ({ ...bill(home), selectedItems: [home.unit.id] }),
});
access('admin', GENERATE_SCHEDULE_BILL_URL, 28, { sample: home => ({ ...bill(home), ...timing }) });
access('admin', GENERATE_BILL_EDIT_DETAILS, 47, { sample: ({ get }) => ({ generate_bill_id: get(special) }) });
access('admin', GENERATE_BILL_UPDATE_URL, 47, { sample: home => ({ ...bill(home), id: home.get(billed).bill }) });
access('admin', GROUP_GENERATE_BILL_UPDATE_URL, 47, {
  sample: home => ({ ...bill(home), id: home.get(special), selectedItems: [home.rentedUnit.id] }),
});
