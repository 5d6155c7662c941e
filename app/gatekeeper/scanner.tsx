import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { lazily } from '../common/blocks/lazily.tsx';
import { Button } from '../common/blocks/press.tsx';
import { ink } from '../common/theme/colors.ts';
import { useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';

const QrCamera = lazily(() => import('../platform/qr-camera.tsx'));

/** Reads QR codes while it is armed. Otherwise the camera is off, and free for the visitor's photo. */
export function Scanner({ isArmed, onRead }: { isArmed: boolean; onRead: (text: string) => void }) {
  const theme = useTheme();
  const [isUnavailable, setUnavailable] = useState(false);
  if (isUnavailable)
    return (
      <View style={[s.center, s.gapWide, s.pad]}>
        <Text role="status" style={theme.paragraph}>
          The camera can't be used. Type the number, or allow the camera in the settings.
        </Text>
        <Button text="Try again" onPress={() => setUnavailable(false)} />
      </View>
    );
  return (
    <View style={[s.center, styles.view]}>
      {isArmed && <QrCamera onRead={onRead} onUnavailable={() => setUnavailable(true)} />}
      <View style={[styles.marker, { borderColor: theme.credit_color }]} />
    </View>
  );
}

const styles = StyleSheet.create({
  view: { height: 360, borderRadius: 12, overflow: 'hidden', backgroundColor: ink.strong },
  marker: { width: 250, height: 250, borderWidth: 2, borderRadius: 12 },
});
