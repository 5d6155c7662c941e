import { useEffect, useState } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';
import { tell } from '../common/alerts.tsx';
import { Icon } from '../common/icon.tsx';
import { Layer } from '../common/layers.tsx';
import { asFailure, tellFailure } from '../common/loading.ts';
import { Button, IconButton } from '../common/press.tsx';
import { useTheme } from '../common/role.tsx';
import { s, space } from '../common/theme.ts';
import { endAlert, onAlerts } from '../platform/fullalert';
import type { FullAlert } from '../platform/fullalert.ts';
import { answerAlert } from './background.ts';

/** Fills the screen with what rang while nobody looked, one after the other, until each is answered. */
export function FullAlerts() {
  const [[alert], setWaiting] = useState<FullAlert[]>([]);
  useEffect(() => onAlerts(setWaiting), []);
  if (!alert) return null;
  return (
    <Layer onBack={() => endAlert(alert)}>
      <FullView key={alert.key} alert={alert} onClose={() => endAlert(alert)} />
    </Layer>
  );
}

const looks: Record<string, { icon: string; color: 'credit_color' | 'debit_color' }> = {
  accept: { icon: 'check', color: 'credit_color' },
  reject: { icon: 'ban', color: 'debit_color' },
};

function FullView({ alert, onClose }: { alert: FullAlert; onClose: () => void }) {
  const theme = useTheme();
  const [busy, setBusy] = useState(false);
  const answer = async (event: string) => {
    setBusy(true);
    try {
      const message = await answerAlert(alert, event);
      if (message) await tell(alert.title, message);
    } catch (failure) {
      await tellFailure(alert.title, asFailure(failure));
    }
    setBusy(false);
  };
  return (
    <View
      role="alertdialog"
      aria-label={alert.title}
      style={[s.fill, styles.ground, { backgroundColor: theme.statusBar }]}
    >
      <View style={styles.close}>
        <IconButton icon="remove" label="Close" onPress={onClose} />
      </View>
      <View style={[s.fill, s.center, s.gapWide]}>
        {alert.image_url ? (
          <Image source={{ uri: alert.image_url }} aria-hidden style={styles.picture} />
        ) : (
          <Icon name={alert.isCall ? 'user-circle' : 'bullhorn'} style={styles.icon} />
        )}
        <Text role="heading" style={[theme.main_title, styles.title]}>
          {alert.title}
        </Text>
        {alert.lines.map(line => (
          <Text key={line} style={[theme.cardTitle, styles.line]}>
            {line}
          </Text>
        ))}
      </View>
      {alert.contact !== '' && (
        <Button text="Call" icon="phone" color="transparent" onPress={() => answer('call')} style={styles.call} />
      )}
      <View style={[s.row, s.gapWide]}>
        {alert.answers.map(({ event, text }) => (
          <Button
            key={event}
            text={text}
            icon={looks[event]?.icon}
            color={theme[looks[event]?.color ?? 'primary']}
            busy={busy}
            onPress={() => answer(event)}
            style={styles.answer}
            textStyle={styles.answerText}
          />
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  ground: { padding: space.huge, gap: space.large },
  close: { alignItems: 'flex-end' },
  picture: { width: 160, height: 160, borderRadius: 80 },
  icon: { fontSize: 120, color: '#fff' },
  title: { fontSize: 30, color: '#fff', textAlign: 'center' },
  line: { fontSize: 18, color: '#fff', textAlign: 'center' },
  call: { borderWidth: 1, borderColor: '#fff' },
  answer: { flex: 1, height: 72 },
  answerText: { fontSize: 20 },
});
