import type { Database } from './database.ts';

/** The data of a push message: texts only, as the push services carry them. */
export type PushMessage = Record<string, string>;

type Phone = (message: PushMessage) => void;

/** Carries push messages to the phones on which a person is logged in. A phone is known by its `app_token`. */
export function openPushes(db: Database) {
  const phones = new Map<string, Set<Phone>>();
  return {
    /** Listens for one phone until the returned function is called. */
    listen(app_token: string, phone: Phone) {
      const known = phones.get(app_token) ?? new Set();
      phones.set(app_token, known.add(phone));
      return () => {
        known.delete(phone);
        if (!known.size) phones.delete(app_token);
      };
    },
    send(person_id: number, message: PushMessage) {
      const devices = db.all<{ app_token: string }>`
        select distinct app_token from sessions where person_id = ${person_id} and app_token <> ''`;
      for (const { app_token } of devices) phones.get(app_token)?.forEach(phone => phone(message));
    },
  };
}
