import { useEffect, useEffectEvent } from 'react';
import { pushTypes, type PushMessage } from '../../protocol/push.ts';
import { same } from '../../protocol/values.ts';
import { parse } from '../common/requests/session.ts';
import { paramsOf } from '../common/society/notifications.tsx';
import { askPermission, onOpening } from '../platform/push';
import { read, write } from '../platform/storage.ts';
import type { Destination } from './arrival.ts';
import { ring } from './background.ts';

/**
 * When a tap on a push message opened the app, enters the message's membership and opens its screen, once per message.
 */
export function useOpeningMessage(enter: (tapped: object, body: object, inside: Destination) => unknown) {
  const open = useEffectEvent((message: PushMessage) => {
    const opened: string[] = parse(read('notification_arr')) ?? [];
    if (opened.includes(message.message_id)) return;
    void write({ notification_arr: JSON.stringify([...opened, message.message_id].slice(-50)) });
    const params = paramsOf({ data: message.param || message.params });
    enter(message, { ...message, type: 'notification' }, [message.action, params]);
    // If iOS did not wake the app, the person has seen only a plain notification without the answer buttons.
    if (same(message.type, pushTypes.visitorRequest)) void ring(message);
  });
  useEffect(() => {
    askPermission().catch(() => {});
    return onOpening(message => open(message));
  }, []);
}
