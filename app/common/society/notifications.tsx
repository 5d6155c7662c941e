import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import type { NotificationEntry } from '../../../protocol/community/notifications.ts';
import { format } from '../../../protocol/dates.ts';
import { Press } from '../blocks/press.tsx';
import { parse } from '../requests/session.ts';
import { useTheme } from '../theme/role.tsx';
import { s, space } from '../theme/theme.ts';

type RowProps = {
  entry: Pick<NotificationEntry, 'subject' | 'message' | 'created_at'>;
  color?: string;
  onPress: () => void;
  /** Shown below the message. */
  children?: ReactNode;
};

/** A notification in a list of them. */
export function NotificationRow({ entry, color, onPress, children }: RowProps) {
  const theme = useTheme();
  return (
    <Press onPress={onPress} style={[s.card, s.inList, styles.card, color ? { backgroundColor: color } : null]}>
      <View style={[s.row, s.gap]}>
        <Text numberOfLines={1} style={[theme.cardTitle, s.fill]}>
          {entry.subject}
        </Text>
        <Text style={theme.notification_desc}>{format(entry.created_at, 'DD MMM')}</Text>
      </View>
      <Text numberOfLines={2} style={theme.cardDescription}>
        {entry.message}
      </Text>
      {children}
    </Press>
  );
}

/** The route parameters of the screen that a notification opens. */
export function paramsOf({ data }: Pick<NotificationEntry, 'data'>): object | undefined {
  const params = parse(data);
  return typeof params === 'object' && params !== null ? params : undefined;
}

const styles = StyleSheet.create({
  card: { gap: space.tiny, padding: space.medium },
});
