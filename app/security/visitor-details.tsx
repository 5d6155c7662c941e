import { StyleSheet, Text, View } from 'react-native';
import { format_date_time } from '../../protocol/dates.ts';
import {
  VISITOR_DETAILS_URL,
  visitorStatus,
  type Visitor,
  type VisitorVehicle,
} from '../../protocol/security/visitors.ts';
import { check_not_empty, same, toNumber } from '../../protocol/values.ts';
import { DecisionButtons } from '../common/blocks/decision.tsx';
import { Cover, DetailsPage, Facts, phoneFact } from '../common/blocks/details.tsx';
import { Tag } from '../common/blocks/list.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useLoad, useMarksRead } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { Initial, personPicture } from '../common/society/people.tsx';
import { VehicleChips } from '../common/society/vehicle-row.tsx';
import { asPerson } from '../common/society/visits.tsx';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { font, s } from '../common/theme/theme.ts';
import { useHostDecision } from './host-decision.ts';

const title = 'Visitor Details';
const { waiting, approved, rejected } = visitorStatus;

/** One entry at the gate, for the guard, the committee and the host, who can decide here. */
export function VisitorDetails({ route }: ScreenProps<{ data: { id: number } }>) {
  const theme = useTheme();
  const role = useRole();
  const load = useLoad(VISITOR_DETAILS_URL, route.params.data);
  useMarksRead(load);
  const decisionOn = useHostDecision(title, load);
  return (
    <DetailsPage title={title} load={load}>
      {({ data: visitor }) => (
        <>
          <Cover
            round
            title={visitor.name}
            picture={personPicture(asPerson(visitor))}
            fallback={<Initial person={asPerson(visitor)} fontSize={44} />}
          >
            {check_not_empty(visitor.flat_number) && <Tag text={`Flat Number: ${visitor.flat_number}`} />}
          </Cover>
          {role === 'user' && same(visitor.status, waiting) && (
            <View style={[theme.shadow_container, s.pad, s.gap]}>
              <Text style={theme.cardTitle}>{visitor.name} is waiting at your gate.</Text>
              <Text style={theme.cardDescription}>Please either aceept or reject entry</Text>
              <DecisionButtons {...decisionOn(visitor)} />
            </View>
          )}
          <VisitFacts visitor={visitor} />
          {toNumber(visitor.is_verify_unit) !== 0 && <DecisionFacts visitor={visitor} />}
          <VehicleFacts vehicles={listOf(visitor.vehicles)} />
        </>
      )}
    </DetailsPage>
  );
}

function VisitFacts({ visitor }: { visitor: Visitor }) {
  const theme = useTheme();
  const isGuard = useRole() === 'visitor';
  const neverCame = isGuard && same(visitor.is_verify_unit, 1) && same(visitor.status, rejected);
  const time = (icon: string, label: string, value: string, color: string) =>
    !neverCame && { icon, label, value: format_date_time(value), color };
  return (
    <Facts
      heading={title}
      facts={[
        phoneFact(visitor.contact),
        phoneFact(visitor.contact2),
        time('sign-in', 'In Time:', visitor.in_time, isGuard ? theme.primary : theme.credit_color),
        time('sign-out', 'Out Time:', visitor.out_time, theme.debit_color),
        { icon: 'tag', label: 'Type:', value: visitor.type_name },
        { icon: 'briefcase', label: 'Purpose:', value: visitor.purpose },
        { icon: 'users', label: 'Total Person:', value: visitor.total_person },
        { icon: 'map-marker', label: 'Address:', value: visitor.address },
        { icon: 'key', label: 'Entry Type:', value: visitor.entry_type },
        { icon: 'user', label: 'Created By:', value: visitor.created_name },
      ]}
    />
  );
}

function DecisionFacts({ visitor }: { visitor: Visitor }) {
  const theme = useTheme();
  const { status, status_name, decision_name } = visitor;
  const color = same(status, approved) ? theme.credit_color : theme.debit_color;
  return (
    <Facts
      facts={[
        { icon: 'bell', label: 'Status:', value: <Text style={[styles.status, { color }]}>{status_name}</Text> },
        same(status, approved) && { icon: 'check', label: 'Approved By:', value: decision_name },
        same(status, rejected) && { icon: 'ban', label: 'Rejected By:', value: decision_name },
        toNumber(visitor.reason_id) !== 0 && { icon: 'file-text', label: 'Reason:', value: visitor.reason },
        { icon: 'pencil', label: 'Note:', value: visitor.verification_note },
      ]}
    />
  );
}

function VehicleFacts({ vehicles }: { vehicles: VisitorVehicle[] }) {
  const chips = <VehicleChips vehicles={vehicles.map(vehicle => ({ ...vehicle, vcolor: vehicle.color }))} />;
  return <Facts heading="Vehicle Details" facts={[{ value: vehicles.length ? chips : 'No Vehicles.' }]} />;
}

const styles = StyleSheet.create({ status: { marginTop: -6, fontFamily: font.bold, fontSize: 18 } });
