import { useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { DEFAULT_BLACK_USER_IMAGE_URL } from '../../protocol/pictures.ts';
import {
  codeKind,
  codeLength,
  GATE_PASS_VALIDATE_URL,
  GATEPASS_LIST_URL,
  type GatePass,
  type GatePassValidation,
} from '../../protocol/security/gate-passes.ts';
import type { CardHolder } from '../../protocol/security/identity.ts';
import { phoneNumber, same } from '../../protocol/values.ts';
import { Dialog } from '../common/blocks/dialogs.tsx';
import { FormPage, Labelled, TextField } from '../common/blocks/form.tsx';
import { ListScreen } from '../common/blocks/list.tsx';
import { Picture } from '../common/blocks/picture.tsx';
import { Button, IconButton } from '../common/blocks/press.tsx';
import { SearchBox, useSearch } from '../common/blocks/search-box.tsx';
import { isInFront, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { PassRow } from '../common/society/passes.tsx';
import { personPicture } from '../common/society/people.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { Scanner } from './scanner.tsx';

const title = 'Gate Pass';

const useValidation = (done: (response: GatePassValidation) => void) =>
  useAction(GATE_PASS_VALIDATE_URL, { title, silent: true, readOnly: true, done });

const entryOn = ({ data, gate_type: page, member_detail }: GatePassValidation) => ({ data, page, member_detail });

/** The passes that are valid today. */
export function GatekeeperGatePassList({ navigation: { navigate }, route }: ScreenProps<{ data?: object }>) {
  const theme = useTheme();
  const { search, box } = useSearch(500);
  const [code, setCode] = useState<string>();
  const load = useLoad(GATEPASS_LIST_URL, { search }, { code });
  const validation = useValidation(response => {
    if (same(response.type, codeKind.pass) && isInFront(route.key)) navigate('VisitorManage', entryOn(response));
  });
  const check = (pass: GatePass) => {
    setCode(pass.code);
    return validation.run({ code: pass.code });
  };
  return (
    <ListScreen
      title={title}
      load={load}
      busy={validation.busy}
      above={
        <View style={[s.row, styles.search]}>
          <View style={s.fill}>
            <SearchBox placeholder="Enter name or mobile number or code" {...box} />
          </View>
          <IconButton
            icon="qrcode"
            label="Scan QR Code"
            color={theme.primary}
            onPress={() => navigate('GatePassValidate', { data: {} })}
          />
        </View>
      }
      row={(pass: GatePass) => <PassRow pass={pass} onPress={() => check(pass)} />}
    />
  );
}

/** Checks the typed or scanned number of a pass or an identity card. */
export function GatekeeperGatePassValidate({
  navigation: { navigate },
  route,
}: ScreenProps<{ data?: { code?: string } }>) {
  const theme = useTheme();
  const [code, setCode] = useState(route.params.data?.code ?? '');
  const [holder, setHolder] = useState<CardHolder>();
  const [isArmed, setArmed] = useState(true);
  // The camera reports a code several times before the screen is drawn again, so this can't be state.
  const current = useRef<{ isAccepted: boolean }>(undefined);

  const refresh_scanner = () => {
    current.current = undefined;
    setCode('');
    setHolder(undefined);
    setArmed(true);
  };
  const validation = useValidation(response => {
    current.current = { isAccepted: true };
    if (same(response.type, codeKind.pass)) navigate('VisitorManage', { ...entryOn(response), refresh_scanner });
    else setHolder(response.data as CardHolder);
  });
  const validate = async (text: string) => {
    if (current.current) return;
    current.current = { isAccepted: false };
    setCode(text);
    setArmed(false);
    await validation.run({ code: text });
    if (!current.current?.isAccepted) refresh_scanner();
  };
  const onType = (text: string) => {
    // The field keeps the number that the coming response is about.
    if (current.current) return;
    setCode(text);
    if (text.length === codeLength) void validate(text);
  };
  const chooseHost = () => {
    setHolder(undefined);
    navigate('SelectMember', { data: holder, page: 'ID_card_validate', refresh_scanner });
  };

  return (
    <FormPage title={title} saveText="Validate" busy={validation.busy} onSave={() => validate(code)}>
      <TextField label="Gate Pass No." kind="digits" max={codeLength} value={code} onChange={onType} />
      <Labelled label="Scan QR Code">
        <Scanner isArmed={isArmed} onRead={validate} />
      </Labelled>
      {holder && (
        <Dialog modal title="Gate Card Details" onClose={refresh_scanner}>
          <View style={[s.center, s.gap]}>
            <Picture uri={personPicture(holder, '')} fallback={DEFAULT_BLACK_USER_IMAGE_URL} style={styles.holder} />
            <Text style={theme.main_title}>{holder.name}</Text>
            <Text style={theme.cardLabel}>{phoneNumber(holder.contact, holder.country_code_1)}</Text>
          </View>
          <Button text="Next" color={theme.credit_color} onPress={chooseHost} />
        </Dialog>
      )}
    </FormPage>
  );
}

const styles = StyleSheet.create({
  search: { paddingRight: space.small },
  holder: { width: 120, height: 120, borderRadius: 60 },
});
