import { ANNOUNCEMENT_UPLOAD_URL, type AnnouncementAlert } from '../../protocol/community/announcements.ts';
import { format_date_time, format_visitor_date_time } from '../../protocol/dates.ts';
import type { PushMessage } from '../../protocol/push.ts';
import { VISITOR_IMAGE_URL, type VisitorAlert } from '../../protocol/security/visitors.ts';
import { api_base_url } from '../../protocol/settings.ts';
import { assign_empty, fileAt, same } from '../../protocol/values.ts';
import type { FullAlert } from '../platform/full-alert.ts';

type Shown = Pick<FullAlert, 'title' | 'lines' | 'image_url' | 'answers' | 'isCall'>;

const seen = { event: 'seen', text: 'OK' };
const decision = [
  { event: 'accept', text: 'Accept' },
  { event: 'reject', text: 'Reject' },
];

/** How each known `request_type` is shown. */
const kinds: Record<string, (item: never, message: PushMessage) => Shown> = {
  announcement: ({ name, desc, image, meeting_datetime }: AnnouncementAlert) => ({
    title: name,
    lines: [format_date_time(assign_empty(meeting_datetime)), desc],
    image_url: fileAt(ANNOUNCEMENT_UPLOAD_URL, image) ?? '',
    answers: [seen],
    isCall: false,
  }),
  gatekeeperrequest: (item: VisitorAlert, message) => {
    const needsDecision = !same(item.is_verify_unit, 0);
    const since = format_visitor_date_time(item.created_at);
    return {
      title: needsDecision ? item.title : message.message,
      lines: [`For ${item.flat_number}`, since && `Waiting since ${since}`],
      image_url: fileAt(VISITOR_IMAGE_URL, item.image) ?? '',
      answers: needsDecision ? decision : [seen],
      isCall: needsDecision,
    };
  },
};

/** Names the alert about an item. The server gives its own notification on iOS the same id, so that the alert replaces it. */
export const alertKey = ({ request_type, apartment_id, id }: PushMessage) => `${request_type} ${apartment_id} ${id}`;

/** The full-screen alert for an item that a push message named. */
export function alertOf(message: PushMessage, item: Record<string, unknown>): FullAlert {
  const { request_type, id, apartment_id } = message;
  const title = assign_empty(item.title) || message.title;
  const plain: Shown = { title, lines: [message.message], image_url: '', answers: [seen], isCall: false };
  const shown = kinds[request_type]?.(item as never, message) ?? plain;
  return {
    ...shown,
    lines: [...shown.lines, assign_empty(item.apartment_name)].filter(Boolean),
    key: alertKey(message),
    id,
    apartment_id,
    contact: assign_empty(item.contact),
    action_url: assign_empty(item.action_url),
  };
}

/** Returns the full address if it belongs to the society server. No other address may be sent a token. */
export function ownAddress(url: string, own = api_base_url): string | undefined {
  const path = url.startsWith(own) ? url.slice(own.length) : url;
  return /^\/(?!\/)/.test(path) ? own + path : undefined;
}
