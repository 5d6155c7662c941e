import { useEffect, useEffectEvent, useRef, useState, type ComponentRef, type ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View, type NativeScrollEvent } from 'react-native';
import { roleIds } from '../../../protocol/account/memberships.ts';
import type { ThreadMessage } from '../../../protocol/community/tickets.ts';
import { format } from '../../../protocol/dates.ts';
import type { ApiResponse } from '../../../protocol/endpoint.ts';
import { assign_empty, same } from '../../../protocol/values.ts';
import { StoredAttachment } from '../blocks/attachment-field.tsx';
import { usePullToRefresh, Waiting } from '../blocks/screen.tsx';
import { asFailure, type Load } from '../requests/loading.ts';
import { listOf } from '../requests/responses.ts';
import { useTheme } from '../theme/role.tsx';
import { s, space } from '../theme/theme.ts';

const pollPeriod = 5000;
/** A request on a connection that died, as in a lift, may never end. After this long it no longer holds up the next. */
const pollPatience = 30_000;

const merged = (shown: ThreadMessage[], newer: ThreadMessage[]) => [
  ...shown,
  ...newer.filter(({ id }) => !shown.some(message => same(message.id, id))),
];

type ThreadProps = {
  load: Load<ApiResponse & { data?: ThreadMessage[] }>;
  /** Requests the messages after this one, or all for 0. */
  poll: (last_id: number) => Promise<{ data?: ThreadMessage[] }>;
  /** No poll starts while a reply is being sent. */
  sending: boolean;
  /** The address of the folder with the messages' pictures. */
  pictures: string;
  /** Opens at the newest message, and goes on to each new one unless the reader has scrolled up. */
  followsNewest: boolean;
  /** The reply form, below the messages. */
  children?: ReactNode;
};

/** The loaded messages and those that have come since. One poll is under way at a time, and one that fails is silent. */
function useMessages({ load, poll, sending }: ThreadProps) {
  const [polled, setPolled] = useState<ThreadMessage[]>([]);
  const messages = merged(listOf(load.response?.data), polled);
  const underWay = useRef<{ since: number }>(undefined);
  const tick = useEffectEvent(async () => {
    const isWaiting = underWay.current && Date.now() - underWay.current.since < pollPatience;
    if (isWaiting || sending || load.loading || !load.response) return;
    const attempt = { since: Date.now() };
    underWay.current = attempt;
    try {
      const newer = listOf((await poll(messages.at(-1)?.id ?? 0)).data);
      if (newer.length) setPolled(before => merged(before, newer));
    } catch (failure) {
      asFailure(failure);
    } finally {
      if (underWay.current === attempt) underWay.current = undefined;
    }
  });
  useEffect(() => {
    const timer = setInterval(() => void tick(), pollPeriod);
    return () => clearInterval(timer);
  }, []);
  return messages;
}

/** A conversation that keeps itself up to date. */
export function MessageThread(props: ThreadProps) {
  const { load, pictures, followsNewest, children } = props;
  const messages = useMessages(props);
  const refreshControl = usePullToRefresh(load);
  const scroll = useRef<ComponentRef<typeof ScrollView>>(null);
  const reader = useRef({ follows: true, offset: 0 });
  const follow = () =>
    void (followsNewest && reader.current.follows && scroll.current?.scrollToEnd({ animated: false }));
  const track = ({ contentOffset: { y }, contentSize, layoutMeasurement }: NativeScrollEvent) => {
    const { follows, offset } = reader.current;
    const isAtEnd = contentSize.height - layoutMeasurement.height - y < nearEnd;
    reader.current = { follows: isAtEnd || (follows && y >= offset), offset: y };
  };
  if (!load.response) return <Waiting load={load} />;
  return (
    <ScrollView
      ref={scroll}
      style={s.fill}
      contentContainerStyle={styles.content}
      keyboardShouldPersistTaps="handled"
      refreshControl={refreshControl}
      onContentSizeChange={follow}
      onLayout={follow}
      onScroll={({ nativeEvent }) => track(nativeEvent)}
      scrollEventThrottle={100}
    >
      <View role="list" aria-live="polite" style={s.gap}>
        {messages.map(message => (
          <Message key={message.id} message={message} pictures={pictures} />
        ))}
      </View>
      {children}
    </ScrollView>
  );
}

function Message({ message, pictures }: { message: ThreadMessage; pictures: string }) {
  const theme = useTheme();
  const text = assign_empty(message.desc);
  const image = assign_empty(message.image);
  const isCommittee = same(message.is_admin, 1) || same(message.role_id, roleIds.admin);
  return (
    <View role="listitem" style={[theme.shadow_container, styles.message]}>
      <View style={[s.between, s.gap]}>
        <Text
          style={[
            theme.cardTitle,
            s.shrink,
            styles.sender,
            { color: isCommittee ? theme.credit_color : theme.primaryColor },
          ]}
        >
          {assign_empty(message.name)}
        </Text>
        {isCommittee && <Text style={theme.caption}>Committee</Text>}
      </View>
      {!!text && (
        <Text selectable style={theme.entry}>
          {text}
        </Text>
      )}
      {!!image && <StoredAttachment picture url={pictures + image} label="View picture" />}
      <Text style={[theme.caption, styles.time]}>{format(message.created_at, 'DD MMM YYYY h:mm a')}</Text>
    </View>
  );
}

const nearEnd = 120;

const styles = StyleSheet.create({
  content: { padding: space.medium, gap: space.large },
  message: { gap: space.tiny, padding: space.medium },
  sender: { fontSize: 14 },
  time: { textAlign: 'right' },
});
