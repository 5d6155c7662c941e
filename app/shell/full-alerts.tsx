import { useEffect, useState } from 'react';
import { Image, ScrollView, StyleSheet, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { DecisionButtons } from '../common/blocks/decision.tsx';
import { Layer } from '../common/blocks/layers.tsx';
import { Button, IconButton } from '../common/blocks/press.tsx';
import { inform } from '../common/requests/alerts.ts';
import { asFailure, showFailure } from '../common/requests/loading.ts';
import { Icon } from '../common/theme/icon.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { endAlert, onAlerts } from '../platform/full-alert';
import type { FullAlert } from '../platform/full-alert.ts';
import { answerAlert } from './background.ts';

/** Shows the alerts that arrived in the background on the whole screen, one at a time, until each is answered. */
export function FullAlerts() {
  const [[alert], setWaiting] = useState<FullAlert[]>([]);
  useEffect(() => onAlerts(setWaiting), []);
  if (!alert) return null;
  return (
    <Layer onBack={() => endAlert(alert)} onEscape={() => alert.isCall || endAlert(alert)}>
      <FullView key={alert.key} alert={alert} onClose={() => endAlert(alert)} />
    </Layer>
  );
}

function FullView({ alert, onClose }: { alert: FullAlert; onClose: () => void }) {
  const theme = useTheme();
  const [busy, setBusy] = useState(false);
  const answer = async (event: string) => {
    setBusy(true);
    try {
      const message = await answerAlert(alert, event);
      if (message) await inform(alert.title, message);
    } catch (failure) {
      await showFailure(alert.title, asFailure(failure));
    }
    setBusy(false);
  };
  return (
    <View role="alertdialog" aria-label={alert.title} style={[s.fill, { backgroundColor: theme.statusBar }]}>
      <SafeAreaView style={[s.fill, s.gapWide, styles.column]}>
        <View style={styles.close}>
          <IconButton icon="remove" label="Close" onPress={onClose} />
        </View>
        <ScrollView contentContainerStyle={[s.center, s.gap, styles.item]}>
          <View style={[s.center, styles.picture]}>
            <Icon family="Feather" name={alert.isCall ? 'user' : 'bell'} style={styles.icon} />
            {alert.image_url !== '' && (
              <Image source={{ uri: alert.image_url }} aria-hidden style={StyleSheet.absoluteFill} />
            )}
          </View>
          <Text role="heading" style={[theme.main_title, styles.title]}>
            {alert.title}
          </Text>
          {alert.lines.map(line => (
            <Text key={line} style={[theme.description, styles.line]}>
              {line}
            </Text>
          ))}
        </ScrollView>
        {alert.contact !== '' && <Button text="Call" icon="phone" color={glass} onPress={() => answer('call')} />}
        {alert.isCall ? (
          <DecisionButtons busy={busy} onDecide={({ event }) => answer(event)} />
        ) : (
          alert.answers.map(({ event, text }) => (
            <Button key={event} text={text} busy={busy} onPress={() => answer(event)} />
          ))
        )}
      </SafeAreaView>
    </View>
  );
}

const glass = 'rgba(255, 255, 255, 0.14)';

const styles = StyleSheet.create({
  column: { width: '100%', maxWidth: 480, alignSelf: 'center', padding: space.huge },
  close: { alignItems: 'flex-end' },
  item: { flexGrow: 1 },
  picture: {
    width: 160,
    height: 160,
    marginBottom: space.large,
    borderRadius: 80,
    overflow: 'hidden',
    backgroundColor: glass,
  },
  icon: { fontSize: 72, color: '#fff' },
  title: { fontSize: 28, lineHeight: 34, color: '#fff', textAlign: 'center' },
  line: { fontSize: 17, lineHeight: 24, color: '#fff', opacity: 0.85, textAlign: 'center' },
});
