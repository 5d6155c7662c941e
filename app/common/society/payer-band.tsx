import { StyleSheet, Text, View } from 'react-native';
import { assign_empty, phoneNumber } from '../../../protocol/values.ts';
import { useTheme } from '../theme/role.tsx';
import { font, s, space } from '../theme/theme.ts';
import { Avatar } from './people.tsx';

export type Payer = {
  show_number?: string | null;
  billing_name?: string | null;
  country_code_billing?: string;
  billing_mobile?: string | number | null;
  billing_email?: string | null;
  image?: string | null;
};

/** Whose money a screen is about. It continues the header. */
export function PayerBand({ payer }: { payer: Payer }) {
  const theme = useTheme();
  const { show_number, billing_name, billing_email, image } = payer;
  const number = phoneNumber(payer.billing_mobile, payer.country_code_billing);
  const lines = [billing_name, number, billing_email].map(assign_empty).filter(Boolean);
  return (
    <View style={[s.row, styles.band, { backgroundColor: theme.primary }]}>
      <Avatar person={{ image, first_name: billing_name, show_number, box_bg_color: theme.statusBar }} />
      <View style={[s.fill, styles.lines]}>
        <Text style={[styles.unit, { color: theme.bright }]}>{assign_empty(show_number)}</Text>
        {lines.map((line, index) => (
          <Text key={index} numberOfLines={1} style={[styles.line, { color: theme.bright }]}>
            {line}
          </Text>
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  band: { gap: space.large, padding: space.large, paddingTop: space.tiny },
  lines: { gap: 2 },
  unit: { fontFamily: font.bold, fontSize: 15, lineHeight: 20 },
  line: { fontFamily: font.regular, fontSize: 13, lineHeight: 18 },
});
