import { setTimeout } from 'node:timers/promises';
import { GENERATE_SCHEDULE_BILL_URL } from '../../protocol/billing/bill-forms.ts';
import { noticeKinds } from '../../protocol/community/notifications.ts';
import { addDays, format, format_date } from '../../protocol/dates.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { notify } from '../core/messages/notify.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, type MemberCall, type Work } from '../core/requests/answer.ts';
import { dailyJob } from '../core/requests/jobs.ts';
import { choice, date, flag, required } from '../core/requests/read.ts';
import { committeeFor } from '../core/requests/rights.ts';
import { leaderOf } from '../core/society/people.ts';
import { Societies, Wings } from '../core/society/records.ts';
import { planBill, type BillFields } from '../money/bills.ts';
import {
  postedLines,
  readIds,
  readTerms,
  readTitle,
  requiredSelection,
  unitIdsOf,
  type Posted,
} from './bill-fields.ts';
import { BillTypes, formOf, postedType, recordOf, saveType, type StoredType } from './bill-type-records.ts';
import { notYetBilled } from './billed-already.ts';
import { sendBill, sentences } from './issuing.ts';
import { readLine } from './item-records.ts';
import { dueRules, nextBill, periods, type Timing } from './schedule-dates.ts';

const readTiming = (posted: Posted): Timing => ({
  start: date(required(posted.schedule_start_from, 'Start From'), 'Start From'),
  months: choice<number>(posted.schedule_duration_month, periods, 'Duration'),
  dueRule: choice<number>(posted.schedule_due_day_of_month, dueRules, 'Due duration'),
});

type Schedule = Pick<StoredType, 'society_id' | 'billed_until'> & { record: Posted; lines: unknown };

/** The schedule's next bill, which is named after its month, and the units of its wings as they are now. */
function nextOf({ db, today }: Work, { society_id, billed_until, record, lines }: Schedule) {
  const terms = readTerms(record);
  const dates = nextBill(readTiming(record), billed_until, today);
  const wingIds = readIds(record.selectedItems);
  const bill = {
    ...terms,
    ...dates,
    society_id,
    name: `${terms.name} ${format(dates.start_date, 'MMMM YYYY')}`,
    is_regular: 1,
    selection: wingIds.join(),
    lines: postedLines(lines).map(readLine),
  } satisfies BillFields;
  return { bill, unitIds: unitIdsOf(db, wingIds) };
}

const nextOfStored = (work: Work, schedule: StoredType) => nextOf(work, { ...schedule, record: recordOf(schedule) });

/**
 * Issues the next bill if its day has come. That is recorded with it, so a bill that is deleted later never returns.
 * Refuses it if the society has none of its day's share left.
 */
function issueNext(work: Work, id: number, hasShare = true) {
  const { db, today } = work;
  const schedule = db.get(BillTypes, id);
  const { bill, unitIds: all } = nextOfStored(work, schedule);
  if (bill.invoice_date > today) return;
  if (!hasShare)
    throw new Refusal('The societies that one person leads have had as many scheduled bills today as they can.');
  const society = db.get(Societies, schedule.society_id);
  // The month may have been billed by hand, or by a schedule that was deleted since.
  const { unitIds, already } = notYetBilled(db, bill, all);
  const sent = unitIds.length
    ? sendBill({ ...work, society }, { ...bill, created_by: schedule.created_by }, unitIds, true)
    : undefined;
  db.update(BillTypes, id, { billed_until: bill.end_date, problem: '' });
  return {
    isComplete: !already && !!sent?.isComplete,
    message: sentences(`${bill.name}:`, sent?.message ?? '', already),
    lines: sent?.lines ?? 0,
  };
}

/** A start on another day of the month can leave days between the last bill and the next. */
function gapNotice(billed_until: string, { start_date }: { start_date: string }) {
  const first = addDays(billed_until, 1);
  const last = addDays(start_date, -1);
  return first <= last
    ? `The days from ${format_date(first)} to ${format_date(last)} will be in no bill of this schedule. Bill them by hand if they are to be paid.`
    : '';
}

/** Two admins, or one who did not see the first answer, must not schedule the same bill twice. */
function checkIsOnly({ db, society, body }: MemberCall<Posted>, wingIds: readonly number[], ownId?: number) {
  const name = readTitle(body).name.toLowerCase();
  for (const other of db.findAll(BillTypes, { society_id: society.id, kind: 'schedule' }).map(recordOf)) {
    const wing_id = readIds(other.selectedItems).find(id => wingIds.includes(id));
    if (wing_id && other.id !== ownId && other.name?.toLowerCase() === name)
      throw new Refusal(
        `Wing ${db.get(Wings, wing_id).name} has a schedule "${other.name}" already. Please update that one, or give this one another name.`,
      );
  }
}

/** A bill that went out is completed in the list of bills; a schedule that failed is corrected among the bill types. */
const warnings = {
  incomplete: { subject: 'A scheduled bill left units out', route: 'GeneratedBills' },
  failed: { subject: 'A scheduled bill could not go out', route: 'BillTypes' },
} as const;

function tellCommittee(work: Work, schedule: StoredType, warning: keyof typeof warnings, message: string) {
  const ids = committeeFor(work.db, schedule, adminMay.generateBill, adminMay.seeBills);
  notify(work, ids, { kind: noticeKinds.bill, ...warnings[warning], message });
}

/** Some gigabyte. Nobody makes a request for these bills, so the share that each person may store doesn't hold for them. */
const maxDailyLines = 500_000;

dailyJob('scheduled bills', async ({ db, transaction }) => {
  /** By who leads the society: anybody can found a hundred. */
  const billed = new Map<number | undefined, number>();
  // All of them together may be larger than the server's memory.
  for (const { id } of db.all<{ id: number }>`select id from bill_types where kind = 'schedule' order by id`) {
    // On the first of a month all societies are billed. Waiting requests come in between, and may delete a schedule. Each
    // takes several turns of the event loop, so one turn would not do.
    await setTimeout(20);
    const schedule = db.find(BillTypes, { id });
    if (!schedule) continue;
    const leader = leaderOf(db, schedule.society_id)?.id;
    const issueOne = (work: Work) => {
      const lines = billed.get(leader) ?? 0;
      const sent = issueNext(work, schedule.id, lines < (work.settings.dailyLines ?? maxDailyLines));
      if (sent) billed.set(leader, lines + sent.lines);
      if (sent && !sent.isComplete) tellCommittee(work, schedule, 'incomplete', sent.message);
      return !!sent;
    };
    try {
      // After days without a server several may be due.
      let hasIssued = true;
      while (hasIssued) hasIssued = transaction(issueOne, schedule.society_id);
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      const message = `${recordOf(schedule).name}: ${error.message} It is tried again every day, and when the schedule is saved.`;
      transaction(work => {
        work.db.update(BillTypes, schedule.id, { problem: error.message });
        if (error.message !== schedule.problem) tellCommittee(work, schedule, 'failed', message);
      });
    }
  }
});

answer('admin', GENERATE_SCHEDULE_BILL_URL, { permission: adminMay.generateBill }, call => {
  const { db, society, today } = call;
  const source = postedType(call, call.body.id);
  const before = source?.kind === 'schedule' ? source : undefined;
  const body = flag(call.body.validate) ? call.body : formOf(call, 'schedule', before);
  const selectedItems = requiredSelection(call, body.selectedItems, true);
  const billed_until = before?.billed_until ?? '';
  const { bill, unitIds } = nextOf(call, { society_id: society.id, billed_until, record: body, lines: body.bill_item });
  const { start } = readTiming(body);
  if (start < today && start !== (before && recordOf(before).schedule_start_from))
    throw new Refusal('Start From must not be in the past.');
  checkIsOnly({ ...call, body }, selectedItems, before?.id);
  planBill(db, bill, unitIds);
  if (flag(body.validate))
    return { message: 'The schedule is in order.', notice: billed_until && gapNotice(billed_until, bill) };

  const { id } = saveType(call, body, { kind: 'schedule', is_regular: 1, selectedItems, before });
  // The daily job has run already today.
  const issued: string[] = [];
  let sent = issueNext(call, id);
  while (sent) {
    issued.push(sent.message);
    sent = issueNext(call, id);
  }
  const next = nextOfStored(call, db.get(BillTypes, id)).bill;
  return {
    message: sentences('Schedule saved.', ...issued, `The next bill goes out on ${format_date(next.invoice_date)}.`),
  };
});
