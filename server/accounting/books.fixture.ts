import { book } from '../money/money.fixture.ts';
import { fixture } from '../scenarios/fixtures.ts';
import { VoucherAttachments } from './voucher-records.ts';

fixture('society', ({ db, society, tag, get }) =>
  db.insert(VoucherAttachments, { society_id: society.id, voucher_id: get(book).voucher, file: `${tag}.pdf` }),
);
