import { codeKind, GATE_PASS_VALIDATE_URL, GATEPASS_LIST_URL } from '../../protocol/security/gate-passes.ts';
import { sql, when } from '../core/database/sql.ts';
import { Refusal } from '../core/refusal.ts';
import { answer } from '../core/requests/answer.ts';
import { countAttempt, isOverLimit, type Limit } from '../core/requests/attempts.ts';
import { required, text } from '../core/requests/read.ts';
import { hasNumber } from '../core/society/finding.ts';
import { checkValidity, holderOfCard, isUnexpired, passesWhere, workerWith } from '../security/pass-records.ts';
import { checkWorkerIsOut } from './arrivals.ts';
import { hostRecordOf } from './hosts.ts';

answer('visitor', GATEPASS_LIST_URL, {}, call => {
  const { body, society, today } = call;
  const search = text(body.search, 'Search', 100);
  const data = passesWhere(
    call,
    sql`society_id = ${society.id} and ${isUnexpired(today)} and start_date <= ${today}
      ${when(search, sql`and (instr(lower(name), lower(${search})) or ${hasNumber(search)} or instr(code, ${search}))`)}`,
  );
  return { total: data.length, data, message: search ? 'No valid gate pass matches.' : 'No gate pass is valid today.' };
});

/** A card's code reveals its holder to the guard of any society, so codes must not be found by trying. */
const wrongCodes: Limit = { name: 'gate code', minutes: 10, perAccountAndAddress: 30, perAccount: 30, perAddress: 150 };

answer('visitor', GATE_PASS_VALIDATE_URL, {}, call => {
  const { db, society, member, today } = call;
  const code = required(call.body.code, 'Gate Pass No.', 2000);
  if (isOverLimit(call, wrongCodes, member.id))
    throw new Refusal('Too many wrong numbers. Please try again in a few minutes.');

  const [pass] = passesWhere(call, sql`code = ${code} and society_id = ${society.id}`);
  if (pass) {
    checkValidity(pass, today);
    // Now, and not only after the guard has filled in the form.
    const worker_id = workerWith(db, pass);
    if (worker_id) checkWorkerIsOut(call, worker_id);
    const found = { type: codeKind.pass, data: pass };
    return pass.unit_id
      ? { ...found, gate_type: 'unit_gate_pass_validate' as const, member_detail: hostRecordOf(db, pass.unit_id) }
      : { ...found, gate_type: 'society_gate_pass_validate' as const };
  }
  const holder = holderOfCard(db, code);
  if (holder) return { type: codeKind.card, data: holder };
  countAttempt(call, wrongCodes, member.id);
  return new Refusal('No gate pass or identity card has this number here.');
});
