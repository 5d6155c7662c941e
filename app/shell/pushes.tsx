import { useEffect, useReducer, type ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import type { PushMessage } from '../../protocol/push.ts';
import { VISITOR_FIREBASE_STATUS_UPDATE_URL, visitorStatus, type Decision } from '../../protocol/visitors.ts';
import { Backdrop, confirm } from '../common/alerts.tsx';
import { Icon } from '../common/icon.tsx';
import { Layer } from '../common/layers.tsx';
import { useAction } from '../common/loading.ts';
import { Button, Press } from '../common/press.tsx';
import { useTheme } from '../common/role.tsx';
import { s, space } from '../common/theme.ts';
import { onMessage } from '../platform/push';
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
  /** The visitor is the one whose button was tapped, whoever else arrives before the question is answered. */
  const decide = async ({ id }: PushMessage, status: Decision) => {
    const question = status === visitorStatus.approved ? 'Visitor Allow' : 'Visitor Reject';
    if (await confirm(question, 'Are you sure?')) await save.run({ id, status, firebase: 1 });
  };
  const close = () => push({ event: 'closed' });

  if (!front) return null;
  return (
    <Layer onBack={close}>
      {front === 'requests' ? (
        <Request
          request={requests[0]}
          others={requests.length - 1}
          busy={save.busy}
          onDecide={status => decide(requests[0], status)}
          onClose={close}
        />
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

type RequestProps = {
  request: PushMessage;
  others: number;
  busy: boolean;
  onDecide: (status: Decision) => void;
  onClose: () => void;
};

function Request({ request, others, busy, onDecide, onClose }: RequestProps) {
  const theme = useTheme();
  return (
    <Card of={request.apartment_name} onClose={onClose}>
      <View style={s.gap}>
        <Text style={[theme.cardTitle, styles.who]}>{request.title}</Text>
        <Text style={[theme.cardDescription, styles.what]}>{request.message}</Text>
      </View>
      <View style={[s.row, s.gapWide]}>
        <Button
          text="Accept"
          icon="check"
          color={theme.credit_color}
          busy={busy}
          onPress={() => onDecide(visitorStatus.approved)}
          style={styles.answer}
        />
        <Button
          text="Reject"
          icon="ban"
          color={theme.debit_color}
          busy={busy}
          onPress={() => onDecide(visitorStatus.rejected)}
          style={styles.answer}
        />
      </View>
      {others > 0 && <Text style={[theme.cardDescription, styles.others]}>{others} more waiting at the gate</Text>}
    </Card>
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
      <Backdrop onPress={() => {}} />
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
  content: { gap: space.large },
  who: { fontSize: 24 },
  what: { fontSize: 16 },
  answer: { flex: 1, height: 64 },
  others: { textAlign: 'center' },
  message: { padding: space.medium, borderRadius: 5 },
  bright: { color: '#fff', borderColor: '#fff' },
});
