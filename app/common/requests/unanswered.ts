import { isUpload, type Versioned } from '../../../protocol/endpoint.ts';
import { same } from '../../../protocol/values.ts';

type Press = {
  /** The idempotency key, unless the press repeats another one. */
  key: string;
  /** The form, or the list with its rows, that sends it. */
  by: object;
  /** The token that it is sent with: another home's or society's saves have nothing to do with it. */
  session: string | null;
  address: string;
  /** What was typed and chosen, with the record's id: the body, unless more than that is sent. */
  entered: unknown;
};

type Save = {
  key: string;
  by: object;
  id: unknown;
  unit_id?: number;
  /** What it changes: a stored record, or a new one, which is known by its content. */
  record: string;
  content: string;
  /** Until then, another form with the same content repeats it. 0 once something else was saved to the record. */
  until: number;
  isAnswered?: true;
};

/**
 * What was sent to be saved, and has no response. It may have arrived. So the same form or row sends its key again, whatever
 * it holds by now. Whoever has left the form, and perhaps not even waited, enters the same anew within some minutes: that
 * has this key, too. Anything else is meant anew, such as the next visitor at the gate.
 */
let unanswered: Save[] = [];
const retryTime = 5 * 60_000;
/** The addresses that delete or cancel what was entered. */
const undoing = /delete|cancel|booking\/update/;

/** Call it as a press is sent, with the `key` that it returns. */
export function beginSave({ key, by, session, address, entered }: Press) {
  const { id, unit_id, version } = (entered ?? {}) as Versioned & { id?: unknown; unit_id?: number };
  const content = JSON.stringify(entered, withoutUploads);
  // Without an id and a version it makes a new record, and what is entered next makes another one.
  const record = JSON.stringify([session, address, unit_id, id || version ? id : content]);
  const isRepeated = (other: Save) =>
    other.by === by
      ? other.id === id
      : other.record === record && other.content === content && Date.now() < other.until;
  const save: Save = Object.assign(unanswered.find(isRepeated) ?? { key }, {
    by,
    id,
    unit_id,
    record,
    content,
    until: Date.now() + retryTime,
  });
  // Whoever undoes what has arrived after all, and enters it again, means it anew.
  const isUndone = (other: Save) =>
    undoing.test(address) && (!unit_id || !other.unit_id || same(unit_id, other.unit_id));
  const others = unanswered.filter(other => other !== save && !isUndone(other));
  // Once another value was saved there, the first response to an older one would say that it holds.
  for (const other of others) if (other.record === record) other.until = 0;
  unanswered = [...others, save];
  return {
    key: save.key,
    /** Its response has come. */
    end() {
      save.isAnswered = true;
      // Else it was sent again meanwhile, from another screen, and that response is still to come.
      if (save.by === by) unanswered = unanswered.filter(other => other !== save);
    },
    /** Its response is lost. Returns whether it was sent again meanwhile, and that was answered. */
    lose() {
      if (save.until) save.until = Date.now() + retryTime;
      return save.isAnswered === true;
    },
  };
}

/** A picture that is taken again has another address. */
const withoutUploads = (_name: string, value: unknown) => (isUpload(value) ? undefined : value);
