import type { ReactNode } from 'react';
import { Image, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { DEFAULT_IMAGE_URL, NO_IMAGE_URL } from '../../../protocol/pictures.ts';
import { GATEPASS_IMAGE_URL, gatePassStatus, type GatePass } from '../../../protocol/security/gate-passes.ts';
import { assign_empty, fileAt, same } from '../../../protocol/values.ts';
import { Row } from '../blocks/list.tsx';
import { Picture } from '../blocks/picture.tsx';
import { divider, surface } from '../theme/colors.ts';
import { useRole, useTheme } from '../theme/role.tsx';
import { font, s, space } from '../theme/theme.ts';

export const passPicture = ({ image }: { image?: string }) => fileAt(GATEPASS_IMAGE_URL, image);

export function PassPicture({ pass }: { pass: GatePass }) {
  const theme = useTheme();
  return <Picture uri={passPicture(pass)} fallback={NO_IMAGE_URL} style={theme.thumbnail_50x50} />;
}

/** The stamp "valid" or "expired". */
export function PassStamp({ pass }: { pass: GatePass }) {
  const word = same(pass.status, gatePassStatus.valid) ? 'valid' : 'expired';
  return (
    <Image
      source={{ uri: `${DEFAULT_IMAGE_URL}${word}.png` }}
      accessibilityLabel={word}
      resizeMode="contain"
      style={styles.stamp}
    />
  );
}

export function PassRow({ pass, right, onPress }: { pass: GatePass; right?: ReactNode; onPress: () => void }) {
  const theme = useTheme();
  const unit = useRole() !== 'user' && pass.flat_number;
  return (
    <Row left={<PassPicture pass={pass} />} right={right} onPress={onPress}>
      <Text style={theme.cardTitle}>{pass.name}</Text>
      <Text style={theme.cardDescription}>{[pass.contact, unit].filter(Boolean).join(' · ')}</Text>
      <Text
        style={[styles.badge, { borderColor: theme.credit_color, color: theme.credit_color }]}
      >{`Code : ${pass.code}`}</Text>
    </Row>
  );
}

/** What is shown to the guard: the QR picture at `uri`, and below it the number that it holds. */
export function GateCode({ uri, code }: { uri: string; code?: string }) {
  const { primaryColor: color } = useTheme();
  const side = Math.min(Math.round(useWindowDimensions().width - 45), largestQr);
  return (
    <View style={[s.center, s.gapWide]}>
      <Image source={{ uri }} accessibilityLabel="QR code" style={[styles.qr, { width: side, height: side }]} />
      <Text style={[styles.number, { color, borderColor: color }]}>{`Gate Pass No. - ${assign_empty(code)}`}</Text>
    </View>
  );
}

/** On a wide window the whole code still fits the height. */
const largestQr = 400;

const styles = StyleSheet.create({
  stamp: { width: 56, height: 56 },
  badge: {
    alignSelf: 'flex-start',
    marginTop: 2,
    paddingHorizontal: space.small,
    paddingVertical: 2,
    borderWidth: 1,
    borderRadius: 12,
    fontFamily: font.medium,
    fontSize: 13,
  },
  qr: { borderWidth: 1, borderColor: divider, backgroundColor: surface.card },
  number: {
    padding: space.medium,
    borderWidth: 1,
    borderRadius: 8,
    backgroundColor: surface.card,
    fontFamily: font.medium,
    fontSize: 20,
    textAlign: 'center',
  },
});
