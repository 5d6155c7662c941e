import { StyleSheet, Text, View } from 'react-native';
import { smsLength, smsParts } from '../../../protocol/community/sms.ts';
import { TextField } from '../blocks/form.tsx';
import { useTheme } from '../theme/role.tsx';

type Props = { value: string | undefined; onChange: (text: string) => void; recipients?: number };

/** The text of an SMS, with the credits that it will take. An untouched field counts as one part. */
export function SmsField({ value, onChange, recipients = 1 }: Props) {
  const theme = useTheme();
  const parts = value === undefined ? 1 : smsParts(value);
  return (
    <>
      <TextField label="Message" kind="lines" value={value} onChange={onChange} />
      <View style={styles.estimate}>
        <Text style={theme.cardLabel}>{`Total Credit will be Used: ${recipients * parts}`}</Text>
        <Text style={theme.caption}>{`${value?.length ?? 0}/${smsLength}/${parts}`}</Text>
      </View>
    </>
  );
}

const styles = StyleSheet.create({ estimate: { alignItems: 'flex-end', gap: 2 } });
