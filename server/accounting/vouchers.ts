import { LEDGER_ACCOUNT_DD_URL } from '../../protocol/accounting/ledgers.ts';
import { TRANSACTION_DETAILS_URL } from '../../protocol/accounting/transactions.ts';
import {
  VOUCHER_DELETE_URL,
  VOUCHER_PAYMENT_DOWNLOAD_URL,
  VOUCHER_SAVE_URL,
} from '../../protocol/accounting/vouchers.ts';
import { paymentMode, voucherKind } from '../../protocol/money/kinds.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { fullName } from '../../protocol/values.ts';
import { pdf } from '../core/documents/documents.ts';
import { storeFile } from '../core/documents/files.ts';
import { answer, answerDownload, type MemberCall } from '../core/requests/answer.ts';
import { date, id, integer, text } from '../core/requests/read.ts';
import { checkAllWings, checkRight, own } from '../core/requests/rights.ts';
import { merged } from '../core/requests/versions.ts';
import { amount } from '../money/amounts.ts';
import { authorsOf } from '../money/authors.ts';
import { Books, Vouchers, type Account } from '../money/tables.ts';
import { directionInBook } from '../money/transactions.ts';
import { accountChoices, deleteVoucher, saveVoucher } from '../money/vouchers.ts';
import { isRegisterEntry, placeOfEntry, registerChoices } from './register-entries.ts';
import {
  attachmentFolder,
  attachmentsOf,
  methodOfMode,
  ownManualVoucher,
  VoucherAttachments,
  voucherEntry,
  voucherKinds,
  voucherNumber,
  voucherPage,
  voucherVersion,
} from './voucher-records.ts';

const mayWrite = { permission: [adminMay.addVoucher, adminMay.editVoucher, adminMay.editExpense] };
const editedVoucher = (call: MemberCall<{ id?: unknown }>) =>
  id(call.body.id) ? ownManualVoucher(call, call.body.id) : undefined;
const kindOf = (value: unknown) => integer(value, 'The kind of voucher');

answer('admin', LEDGER_ACCOUNT_DD_URL, mayWrite, call => {
  const { db, body } = call;
  const isEntry = isRegisterEntry(body);
  checkRight(call, isEntry ? adminMay.editExpense : [adminMay.addVoucher, adminMay.editVoucher]);
  const { from, to } = isEntry
    ? registerChoices(call)
    : accountChoices(db, own(call, Books, body.balancesheet_id).id, kindOf(body.voucher_type_id), editedVoucher(call));
  const choice = (account: Account) => ({ id: account.id, name: account.name });
  return { data: { from_arr: from.map(choice), to_arr: to.map(choice) } };
});

type Texts = Record<'desc' | 'notes' | 'payment_notes' | 'payment_method', unknown>;

function readTexts(body: Texts) {
  const method = text(body.payment_method, 'Payment Method');
  return {
    notes: text(body.notes, 'Narration'),
    payment_notes: text(body.payment_notes, 'Payment Note'),
    mode: Object.values(paymentMode).find(mode => methodOfMode[mode] === method) ?? 0,
  };
}

/** The expense register's form has no method, and other names for the notes. */
const readRegisterTexts = (body: Texts) => ({
  notes: text(body.desc, 'Narration'),
  payment_notes: text(body.notes, 'Payment Notes'),
});

answer('admin', VOUCHER_SAVE_URL, mayWrite, call => {
  const { db, society, member, body } = call;
  const before = editedVoucher(call);
  const isEntry = isRegisterEntry(body);
  const toSave = before ? adminMay.editVoucher : adminMay.addVoucher;
  checkRight(call, isEntry ? adminMay.editExpense : toSave);
  if (isEntry && before) checkAllWings(member);
  const fields = merged(call, before, {
    from_id: id(body.from_id),
    to_id: id(body.to_id),
    amount: amount(body.amount),
    date: date(body.transaction_date, 'Transaction Date'),
    ...(isEntry ? readRegisterTexts(body) : readTexts(body)),
  });
  const { kind, book_id } = isEntry
    ? placeOfEntry(call, fields, before)
    : { kind: kindOf(body.voucher_type_id), book_id: body.balancesheet_id };
  const created_by = before ? authorsOf(call, before, fields) : fullName(member);
  const voucher = { ...fields, kind, created_by };
  const voucher_id = saveVoucher(call, own(call, Books, book_id), voucher, before);
  // A new file joins the stored ones: an auditor may have seen those.
  const file = storeFile(db, attachmentFolder, body.image, 'documents');
  if (file) db.insert(VoucherAttachments, { society_id: society.id, voucher_id, file });
  return { message: `Voucher ${voucherNumber(db.get(Vouchers, voucher_id))} saved.` };
});

answer('admin', VOUCHER_DELETE_URL, { permission: adminMay.deleteVoucher }, call => {
  deleteVoucher(call, ownManualVoucher(call, call.body.id));
  return { message: 'Voucher deleted.' };
});

/** A manual voucher or a refund. Receipts have screens and rights of their own. */
function ownListedVoucher(call: MemberCall<{ id: number }>) {
  const voucher = own(call, Vouchers, call.body.id);
  return voucher.kind === voucherKind.refund ? voucher : ownManualVoucher(call, voucher.id);
}

function details(call: MemberCall<{ id: number }>) {
  const voucher = ownListedVoucher(call);
  const data = {
    ...voucherEntry(call.db, voucher, directionInBook(voucher)),
    from_id: voucher.from_id!,
    to_id: voucher.to_id!,
    main_from_id: '0',
    main_to_id: '0',
    name: '',
    payment_method: methodOfMode[voucher.mode] ?? '',
    payment_notes: voucher.unit_id ? '' : voucher.payment_notes,
    balancesheet_id: voucher.book_id!,
    images: attachmentsOf(call.db, voucher.id),
    route_name: voucherKinds[voucher.kind].route ?? '',
    version: voucherVersion(call.member, voucher),
  };
  return { data };
}

answer(
  'admin',
  TRANSACTION_DETAILS_URL,
  { permission: [adminMay.seeTransactions, adminMay.seeEventsAndLedgerEntries, adminMay.seeReports] },
  details,
);
answer(
  'user',
  TRANSACTION_DETAILS_URL,
  { permission: [residentMay.seeTransactions, residentMay.seeCashBook, residentMay.seeBankBook] },
  details,
);

answerDownload('admin', VOUCHER_PAYMENT_DOWNLOAD_URL, { permission: adminMay.editVoucher }, call => {
  const voucher = ownListedVoucher(call);
  return { name: `${voucherNumber(voucher)}.pdf`, bytes: pdf(voucherPage(call.db, call.society, voucher)) };
});
