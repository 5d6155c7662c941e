import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { TextField } from '../common/blocks/form.tsx';
import { Press } from '../common/blocks/press.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';

/**
 * The seconds left, negative once the time is over. Reads the clock, so it keeps counting while the app is in the
 * background.
 */
export function useCountdown(seconds = 60) {
  const [times, setTimes] = useState(() => ({ start: Date.now(), now: Date.now() }));
  const left = seconds - Math.round((times.now - times.start) / 1000);
  useEffect(() => {
    if (left < 0) return;
    const timer = setTimeout(() => setTimes(({ start }) => ({ start, now: Date.now() })), 1000);
    return () => clearTimeout(timer);
  }, [times, left]);
  return { left, restart: () => setTimes({ start: Date.now(), now: Date.now() }) };
}

/** Shows the countdown, and after it the link that requests a new code. */
export function Resend({ left, onPress }: { left: number; onPress: () => void }) {
  const theme = useTheme();
  return (
    <View style={[s.row, styles.resend]}>
      {left < 0 ? (
        <Press role="link" onPress={onPress} style={s.touch}>
          <Text style={theme.moreTitle}>Resend OTP?</Text>
        </Press>
      ) : (
        <Text style={theme.description}>{`Resend OTP enable after ${left} sec`}</Text>
      )}
    </View>
  );
}

type CodeFieldProps = { value: string; onChange: (code: string) => void; onSubmit: () => void; note?: string };

export const CodeField = (field: CodeFieldProps) => (
  <TextField label="OTP" kind="digits" autoComplete="one-time-code" autoFocus {...field} />
);

const styles = StyleSheet.create({
  resend: { alignSelf: 'flex-end', minHeight: 44, marginVertical: -space.small },
});
