import { useEffect, useReducer, useState, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { pushTypes, type PushMessage } from '../../protocol/push.ts';
import { VISITOR_FIREBASE_STATUS_UPDATE_URL } from '../../protocol/security/visitors.ts';
import { same } from '../../protocol/values.ts';
import { DecisionButtons } from '../common/blocks/decision.tsx';
import { Dialog } from '../common/blocks/dialogs.tsx';
import { Paused, Press } from '../common/blocks/press.tsx';
import { recordNews } from '../common/requests/changes.ts';
import { useAction } from '../common/requests/loading.ts';
import { Icon } from '../common/theme/icon.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { onMessage } from '../platform/push';
import { endQuestion } from './background.ts';
import { nextPushes, noPushes } from './push-state.ts';
import { usePushTokenUpdates } from './push-token.ts';

const title = 'Visitor Request';

/** Shows what is pushed while the app is open, above whatever screen it shows. */
export function Pushes() {
  const [{ requests, messages, front }, push] = useReducer(nextPushes, noPushes);
  useEffect(
    () =>
      onMessage(message => {
        push({ event: 'arrived', message });
        if (same(message.type, pushTypes.visitorSettled)) void endQuestion(message);
        // The bell and the tiles count it, and an open list shows what it is about.
        recordNews();
      }),
    [],
  );
  usePushTokenUpdates();
  const save = useAction(VISITOR_FIREBASE_STATUS_UPDATE_URL, {
    title,
    done: (_response, { id }) => push({ event: 'decided', id }),
  });
  const close = () => push({ event: 'closed' });

  if (!front) return null;
  const [request] = requests;
  // Modal, so that a stray tap beside it does not dismiss a visitor.
  return (
    <Dialog modal ignoresEscape={front === 'requests'} title={title} onClose={close}>
      {front === 'requests' ? (
        <Request key={request.id} request={request} others={requests.length - 1}>
          <DecisionButtons
            busy={save.busy}
            onDecide={({ status }) => save.run({ id: request.id, status, firebase: 1 })}
          />
        </Request>
      ) : (
        messages.map(message => (
          <Message
            key={`${message.type} ${message.id}`}
            message={message}
            onRemove={() => push({ event: 'removed', message })}
          />
        ))
      )}
    </Dialog>
  );
}

/**
 * It can take the place of a visitor for whom another phone of the family has just answered. So it ignores a tap that was
 * on its way to that one.
 */
function Request({ request, others, children }: { request: PushMessage; others: number; children: ReactNode }) {
  const theme = useTheme();
  const [isNew, setNew] = useState(true);
  useEffect(() => {
    const timer = setTimeout(() => setNew(false), 700);
    return () => clearTimeout(timer);
  }, []);
  return (
    <>
      <View style={[s.gap, styles.visitor]}>
        <Text style={theme.description}>{request.apartment_name}</Text>
        <Text role="heading" style={[theme.main_title, styles.who]}>
          {request.title}
        </Text>
        <Text style={theme.paragraph}>{request.message}</Text>
      </View>
      <Paused when={isNew}>{children}</Paused>
      {others > 0 && <Text style={[theme.description, s.centered]}>{`${others} more waiting at the gate`}</Text>}
    </>
  );
}

function Message({ message: { message, bgcolor }, onRemove }: { message: PushMessage; onRemove: () => void }) {
  const theme = useTheme();
  return (
    <View style={[s.between, s.gap, styles.message, { backgroundColor: bgcolor || theme.primary }]}>
      <Text style={[theme.notify_text, s.fill, styles.what]}>{message}</Text>
      <Press label="Remove" onPress={onRemove} style={s.touch}>
        <View style={[theme.modal_close_small_btn_circle, styles.bright]}>
          <Icon name="remove" style={[theme.modal_close_small_icon, styles.bright]} />
        </View>
      </Press>
    </View>
  );
}

const styles = StyleSheet.create({
  visitor: { paddingBottom: space.small },
  who: { fontSize: 24, lineHeight: 30 },
  what: { fontSize: 16, lineHeight: 22 },
  message: { padding: space.small, paddingLeft: space.large, borderRadius: 5 },
  bright: { color: '#fff', borderColor: '#fff' },
});
