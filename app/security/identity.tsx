import { StyleSheet, Text, View } from 'react-native';
import { VISITOR_IDENTITY_QR_CODE_URL, VISITOR_IDENTITY_USER_URL } from '../../protocol/security/identity.ts';
import { fullName, phoneNumber } from '../../protocol/values.ts';
import { Page } from '../common/blocks/screen.tsx';
import { useAddress } from '../common/requests/downloads.ts';
import { useLoad } from '../common/requests/loading.ts';
import { GateCode } from '../common/society/passes.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';

export function UserVisitorID() {
  const theme = useTheme();
  const load = useLoad(VISITOR_IDENTITY_USER_URL, {});
  const qrAddress = useAddress(VISITOR_IDENTITY_QR_CODE_URL);
  return (
    <Page title="Gate ID Card" load={load}>
      {({ data: card }) => (
        <>
          <Text style={[theme.member_notes_text, styles.notice]}>* Show this card to Gate Keeper</Text>
          <GateCode uri={qrAddress()} code={card.code} />
          <View style={[s.center, s.gap]}>
            <Text style={theme.main_title}>{fullName(card)}</Text>
            <Text style={theme.cardLabel}>{phoneNumber(card.contact, card.country_code_1)}</Text>
          </View>
        </>
      )}
    </Page>
  );
}

const styles = StyleSheet.create({
  notice: { fontSize: 15, textAlign: 'center' },
});
