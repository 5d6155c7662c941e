import { FEEDBACK_SAVE_URL, HELP_VIDEO_TUTORIAL } from '../../protocol/account/help.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { table, types } from '../core/database/schema.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, answerAnyone } from '../core/requests/answer.ts';
import { countAttempt, isOverLimit, type Limit } from '../core/requests/attempts.ts';
import { required } from '../core/requests/read.ts';
import { findMember, findPerson, noSession } from '../core/requests/sessions.ts';
import { People } from '../core/society/records.ts';
import { dialled } from './codes.ts';

/** Suggestions to the app's maker. */
export const Feedback = table(
  'feedback',
  { id: types.id, person_id: types.of(People, 'cascade'), subject: types.text, message: types.text, at: types.text },
  { indexes: ['person_id'] },
);

/** Anybody can register, and each feedback is a mail. */
const sentFeedback: Limit = {
  name: 'feedback',
  minutes: 60,
  perAccountAndAddress: 10,
  perAccount: 10,
  perAddress: 100,
};

answerAnyone('user', FEEDBACK_SAVE_URL, {}, call => {
  const { body, db, now, settings } = call;
  const { person } = findPerson(call, body.token) ?? findMember(call, body.token) ?? noSession();
  const subject = required(body.name, 'Subject');
  const message = required(body.desc, 'Message', 4000);
  if (isOverLimit(call, sentFeedback, person.id))
    throw new Refusal('We have several messages from you already. Please try again in an hour.');
  countAttempt(call, sentFeedback, person.id);
  db.insert(Feedback, { person_id: person.id, subject, message, at: now });
  const sender = [person.first_name, person.last_name, dialled(person), person.email].filter(Boolean).join(' ');
  if (settings.supportEmail)
    call.send({ to: settings.supportEmail, subject: `Feedback: ${subject}`, text: `${message}\n\nFrom ${sender}` });
  return { message: 'Thank you for your feedback.' };
});

answer('admin', HELP_VIDEO_TUTORIAL, { permission: adminMay.seeComplaints }, ({ settings }) => ({
  data: settings.videos ?? [],
}));
