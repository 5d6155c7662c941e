import { useEffect, useEffectEvent } from 'react';
import { pushTypes, type PushMessage } from '../../protocol/push.ts';
import type { RouteName } from '../../protocol/routes.ts';
import { same } from '../../protocol/values.ts';
import { paramsOf } from '../common/notifications.tsx';
import { parse } from '../common/session.ts';
import { askPermission, onOpening } from '../platform/push';
import { read, write } from '../platform/storage';
import type { Destination } from './arrival.ts';
import { ring } from './background.ts';

/** The push message whose tap opened the app leads into its membership and to its screen there, once. */
export function useOpeningMessage(enter: (tapped: object, body: object, inside: Destination) => unknown) {
  const open = useEffectEvent((message: PushMessage) => {
    const opened: string[] = parse(read('notification_arr')) ?? [];
    if (opened.includes(message.message_id)) return;
    void write({ notification_arr: JSON.stringify([...opened, message.message_id].slice(-50)) });
    const params = paramsOf({ data: message.param || message.params });
    enter(message, { ...message, type: 'notification' }, [message.action as RouteName, params]);
    // An iPhone that left the app asleep has shown only a notice, which has no answers.
    if (same(message.type, pushTypes.visitorRequest)) void ring(message);
  });
  useEffect(() => {
    askPermission().catch(() => {});
    return onOpening(message => open(message));
  }, []);
}
