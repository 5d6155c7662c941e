import { useEffect, useReducer, type ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import type { PushMessage } from '../../protocol/push.ts';
import { VISITOR_FIREBASE_STATUS_UPDATE_URL } from '../../protocol/visitors.ts';
import { Icon } from '../common/icon.tsx';
import { Backdrop, Layer } from '../common/layers.tsx';
import { useAction } from '../common/loading.ts';
import { Press } from '../common/press.tsx';
import { useTheme } from '../common/role.tsx';
import { s, space } from '../common/theme.ts';
import { onMessage } from '../platform/push';
import { DecisionButtons } from './decision.tsx';
import { nextPushes, noPushes } from './pushstate.ts';

const title = 'Visitor Request';

/** Shows what is pushed while the app is open, above whatever screen it shows. */
export function Pushes() {
  const [{ requests, messages, front }, push] = useReducer(nextPushes, noPushes);
  useEffect(() => onMessage(message => push({ event: 'arrived', message })), []);
  const save = useAction(VISITOR_FIREBASE_STATUS_UPDATE_URL, {
    title,
    done: (_told, { id }) => push({ event: 'decided', id }),
  });
  const close = () => push({ event: 'closed' });

  if (!front) return null;
  const [request] = requests;
  return (
    <Layer onBack={close}>
      {front === 'requests' ? (
        <Card of={request.apartment_name} onClose={close}>
          <Request request={request} others={requests.length - 1}>
            <DecisionButtons
              busy={save.busy}
              onDecide={({ status }) => save.run({ id: request.id, status, firebase: 1 })}
            />
          </Request>
        </Card>
      ) : (
        <Card onClose={close}>
          {messages.map(message => (
            <Message
              key={`${message.type} ${message.id}`}
              message={message}
              onRemove={() => push({ event: 'removed', message })}
            />
          ))}
        </Card>
      )}
    </Layer>
  );
}

function Request({ request, others, children }: { request: PushMessage; others: number; children: ReactNode }) {
  const theme = useTheme();
  return (
    <>
      <View style={[s.gap, styles.visitor]}>
        <Text role="heading" style={[theme.main_title, styles.who]}>
          {request.title}
        </Text>
        <Text style={[theme.cardDescription, styles.what]}>{request.message}</Text>
      </View>
      {children}
      {others > 0 && <Text style={[theme.description, styles.others]}>{others} more waiting at the gate</Text>}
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

/** Closed by its cross or the back key alone: a tap beside it must not lose a visitor. */
function Card({ of, onClose, children }: { of?: string; onClose: () => void; children: ReactNode }) {
  const theme = useTheme();
  return (
    <View style={[s.fill, s.center, s.pad]}>
      <Backdrop />
      <View role="dialog" aria-label={title} aria-modal style={[theme.shadow_container, styles.card]}>
        <View style={s.between}>
          <View style={s.fill}>
            <Text style={theme.cardTitle}>{title}</Text>
            {of && <Text style={theme.cardDescription}>{of}</Text>}
          </View>
          <Press label="Close" onPress={onClose} style={[s.touch, theme.modal_close_btn_circle]}>
            <Icon name="remove" style={theme.modal_close_icon} />
          </Press>
        </View>
        <ScrollView contentContainerStyle={styles.content}>{children}</ScrollView>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { width: '100%', maxWidth: 400, maxHeight: '90%', gap: space.large },
  content: { gap: space.medium },
  visitor: { paddingBottom: space.small },
  who: { fontSize: 24, lineHeight: 30 },
  what: { fontSize: 16, lineHeight: 22 },
  others: { textAlign: 'center' },
  message: { padding: space.small, paddingLeft: space.large, borderRadius: 5 },
  bright: { color: '#fff', borderColor: '#fff' },
});
