import { StyleSheet, Text, View } from 'react-native';
import { format_date, format_date_time } from '../../protocol/dates.ts';
import { visitorType } from '../../protocol/gatekeeper/entries.ts';
import {
  GATEPASS_CANCEL_URL,
  GATEPASS_DETAILS_URL,
  GATEPASS_QR_CODE_URL,
  gatePassStatus,
  type GatePass,
  type PassOptions,
} from '../../protocol/security/gate-passes.ts';
import type { Visitor } from '../../protocol/security/visitors.ts';
import { groupVisitorData } from '../../protocol/security/visits.ts';
import { check_not_empty, same, toNumber } from '../../protocol/values.ts';
import { Captioned } from '../common/blocks/cards.tsx';
import { DetailsPage, Facts, Menu } from '../common/blocks/details.tsx';
import { Press } from '../common/blocks/press.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAddress } from '../common/requests/downloads.ts';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { GateCode, PassPicture, PassStamp } from '../common/society/passes.tsx';
import { Avatar, CallButton } from '../common/society/people.tsx';
import { asPerson } from '../common/society/visits.tsx';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';

const isHelperPass = ({ type_id, data_id }: GatePass) =>
  same(type_id, visitorType.dailyHelper) && toNumber(data_id) !== 0;

export function GatePassView({ navigation: { navigate }, route }: ScreenProps<PassOptions & { data: GatePass }>) {
  const theme = useTheme();
  const isResident = useRole() === 'user';
  const { data: opened, type, purpose } = route.params;
  const load = useLoad(GATEPASS_DETAILS_URL, opened);
  const qrAddress = useAddress(GATEPASS_QR_CODE_URL);
  const loaded = load.response?.data;
  const title = loaded ? `Gate Pass No. - ${loaded.code}` : opened.name;
  const expire = useAction(GATEPASS_CANCEL_URL, { title, question: 'Are you sure you want to expire this gate pass?' });

  const reissue = (data: GatePass) =>
    isHelperPass(data)
      ? navigate('GatePassStaffManage', { data, page: 'reissue' })
      : navigate('GatePassManage', { data, type, purpose, page: 'reissue' });
  const actionsOn = (pass: GatePass) => [
    // A helper works for a unit, so only its residents give them a pass.
    same(pass.status, gatePassStatus.expired) &&
      (isResident || !isHelperPass(pass)) && { text: 'Reissue', icon: 'repeat', onPress: () => reissue(pass) },
    same(pass.status, gatePassStatus.valid) && {
      text: 'Expired',
      icon: 'ban',
      destructive: true,
      onPress: () => expire.run(pass),
    },
  ];

  return (
    <DetailsPage title={title} load={load} right={loaded && <Menu actions={actionsOn(loaded)} />}>
      {({ data: pass, apartment, unit, visitors }) => {
        const visits = groupVisitorData(listOf(visitors)).flatMap(({ data }) => data);
        const hasBoth = check_not_empty(pass.purpose) && check_not_empty(pass.type_name);
        return (
          <>
            <View style={[s.row, s.gap]}>
              <View style={[s.fill, styles.lines]}>
                {check_not_empty(unit?.show_number) && <Text style={theme.main_title}>{unit?.show_number}</Text>}
                <Text style={theme.cardTitle}>{apartment?.name}</Text>
                <Text style={theme.cardDescription}>{apartment?.address}</Text>
              </View>
              <PassStamp pass={pass} />
            </View>
            <Facts
              heading="Visitor Information"
              facts={[
                { value: <Holder pass={pass} /> },
                {
                  value: (
                    <SideBySide
                      facts={{ 'Valid From': format_date(pass.start_date), 'Valid To': format_date(pass.end_date) }}
                    />
                  ),
                },
                hasBoth && { value: <SideBySide facts={{ Purpose: pass.purpose, Type: pass.type_name }} /> },
              ]}
            />
            <GateCode uri={qrAddress({ type: 'gatepass', gid: pass.id })} code={pass.code} />
            <Facts
              heading="Visited History"
              facts={
                visits.length
                  ? visits.map(data => ({
                      value: <Visit visit={data} onPress={() => navigate('VisitorView', { data })} />,
                    }))
                  : [{ value: 'No visits to show.' }]
              }
            />
          </>
        );
      }}
    </DetailsPage>
  );
}

function Holder({ pass }: { pass: GatePass }) {
  const theme = useTheme();
  return (
    <View style={[s.row, s.gapWide]}>
      <PassPicture pass={pass} />
      <View style={[s.fill, styles.lines]}>
        <Text style={theme.cardTitle}>{pass.name}</Text>
        <Text style={theme.cardLabel}>{pass.contact}</Text>
        {check_not_empty(pass.address) && <Text style={theme.cardDescription}>{pass.address}</Text>}
      </View>
      <CallButton person={{ first_name: pass.name, contact: pass.contact }} />
    </View>
  );
}

/** Values side by side, each below its label. */
const SideBySide = ({ facts }: { facts: Record<string, string> }) => (
  <View style={[s.row, s.gap]}>
    {Object.entries(facts).map(([label, value]) => (
      <View key={label} style={s.fill}>
        <Captioned label={label} value={value} />
      </View>
    ))}
  </View>
);

function Visit({ visit, onPress }: { visit: Visitor; onPress: () => void }) {
  const theme = useTheme();
  const { name, in_time, out_time } = visit;
  return (
    <Press onPress={onPress} style={[s.row, s.gapWide]}>
      <Avatar person={asPerson(visit)} />
      <View style={[s.fill, styles.visit]}>
        <Text style={theme.cardTitle}>{name}</Text>
        <Text
          style={[theme.cardDescription, theme.visitor_in_time_box]}
        >{`In Time: ${format_date_time(in_time)}`}</Text>
        {check_not_empty(out_time) && (
          <Text
            style={[theme.cardDescription, theme.visitor_out_time_box]}
          >{`Out Time: ${format_date_time(out_time)}`}</Text>
        )}
      </View>
    </Press>
  );
}

const styles = StyleSheet.create({ lines: { gap: 2 }, visit: { alignItems: 'flex-start', gap: space.tiny } });
