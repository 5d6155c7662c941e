import { StyleSheet, View } from 'react-native';
import { visitorStatus } from '../../../protocol/security/visitors.ts';
import { confirm } from '../requests/alerts.ts';
import { useTheme } from '../theme/role.tsx';
import { s } from '../theme/theme.ts';
import { Button } from './press.tsx';

const { approved, rejected } = visitorStatus;
const decisions = [
  { status: approved, event: 'accept', text: 'Accept', title: 'Visitor Allow', icon: 'check', color: 'credit_color' },
  { status: rejected, event: 'reject', text: 'Reject', title: 'Visitor Reject', icon: 'ban', color: 'debit_color' },
] as const;

type Props = {
  busy?: boolean;
  /** For the rows of a list. */
  compact?: boolean;
  /** Without the confirmation, for a guard, who is asked for a reason next. */
  unconfirmed?: boolean;
  onDecide: (decision: (typeof decisions)[number]) => void;
};

/**
 * "Accept" and "Reject", each with a confirmation. It calls the `onDecide` that it had at the tap, so a visitor who
 * arrives during the confirmation does not change who is meant.
 */
export function DecisionButtons({ busy, compact, unconfirmed, onDecide }: Props) {
  const theme = useTheme();
  return (
    <View style={[s.row, s.gapWide]}>
      {decisions.map(decision => (
        <Button
          key={decision.event}
          text={decision.text}
          icon={decision.icon}
          color={theme[decision.color]}
          busy={busy}
          onPress={async () => (unconfirmed || (await confirm(decision.title, 'Are you sure?'))) && onDecide(decision)}
          style={compact ? s.fill : styles.button}
          textStyle={!compact && styles.text}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ button: { flex: 1, height: 60 }, text: { fontSize: 17 } });
