import { VISITOR_IDENTITY_QR_CODE_URL, VISITOR_IDENTITY_USER_URL } from '../../protocol/security/identity.ts';
import { qrPicture } from '../core/documents/documents.ts';
import { answerPerson, answerPersonDownload, type PersonCall } from '../core/requests/answer.ts';
import { checkVerified } from '../core/society/people.ts';
import { IdentityCards, newGateCode } from './pass-records.ts';

/** A card is made when it is first asked for. Guards trust the number on it, so that must be verified. */
function cardCodeOf({ db, person }: PersonCall) {
  checkVerified(person);
  const card = db.find(IdentityCards, { person_id: person.id });
  if (card) return card.code;
  const code = newGateCode(db);
  db.insert(IdentityCards, { person_id: person.id, code });
  return code;
}

answerPerson(VISITOR_IDENTITY_USER_URL, {}, call => {
  const { first_name, last_name, country_code_1, contact } = call.person;
  return { data: { code: cardCodeOf(call), first_name, last_name, country_code_1, contact } };
});

answerPersonDownload(VISITOR_IDENTITY_QR_CODE_URL, call => ({
  name: 'Gate-ID-Card.png',
  bytes: qrPicture(cardCodeOf(call)),
}));
