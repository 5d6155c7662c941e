import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { VISITOR_QUEUE_LIST_URL, type QueuedVisitor } from '../../protocol/gatekeeper/entries.ts';
import { listMode, VISITOR_STATUS_UPDATE_URL, visitorStatus, type Decision } from '../../protocol/security/visitors.ts';
import { fullName, phoneNumber, same } from '../../protocol/values.ts';
import { DecisionButtons } from '../common/blocks/decision.tsx';
import { ListScreen } from '../common/blocks/list.tsx';
import { Press } from '../common/blocks/press.tsx';
import { SearchBox, useSearch } from '../common/blocks/search-box.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { Avatar, CallButton, type PersonLike } from '../common/society/people.tsx';
import { asPerson, byDay, VisitCard } from '../common/society/visits.tsx';
import { divider } from '../common/theme/colors.ts';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { useDecisions, useOnReturn } from './decisions.ts';
import { ReasonDialog, useGrounds } from './reason-dialog.tsx';

const title = 'Visitor Queue';
const { waiting } = visitorStatus;

export function GatekeeperVisitorQueueList({ navigation }: ScreenProps) {
  const { search, box } = useSearch(0);
  const filter = { current_mode: listMode.inside, status: waiting, search };
  const load = useLoad(VISITOR_QUEUE_LIST_URL, filter);
  const [deciding, setDeciding] = useState<{ id: number; status: Decision }>();
  const grounds = useGrounds();
  // By now the dialog may be about the next visitor, and closing it would look as if that one were decided.
  const closeFor = (id: number | string) => setDeciding(open => (same(id, open?.id) ? undefined : open));
  const save = useAction(VISITOR_STATUS_UPDATE_URL, { title, silent: true, done: (_, { id }) => closeFor(id) });
  const asked = listOf(load.response?.data).find(({ id }) => id === deciding?.id);
  useDecisions(({ id }) => {
    closeFor(id);
    load.reload();
  });
  useOnReturn(load.reload);
  return (
    <ListScreen
      title={title}
      background="soft"
      load={load}
      above={
        <>
          <SearchBox placeholder="Search..." {...box} />
          {deciding && asked && (
            <ReasonDialog
              visitor={asked}
              status={deciding.status}
              reasons={load.response?.reasons}
              grounds={grounds}
              busy={save.busy}
              onClose={() => setDeciding(undefined)}
              // A refusal reloads too: it means that somebody else was quicker.
              onSubmit={() => save.run({ ...filter, ...grounds.values, ...deciding }).then(load.reload)}
            />
          )}
        </>
      }
      {...byDay(load.response?.data, visitor => (
        <VisitCard>
          <HostAndVisitor visitor={visitor} onPress={() => navigation.navigate('VisitorInOut', { data: visitor })} />
          {same(visitor.status, waiting) && (
            <DecisionButtons compact unconfirmed onDecide={({ status }) => setDeciding({ id: visitor.id, status })} />
          )}
        </VisitCard>
      ))}
    />
  );
}

function HostAndVisitor({ visitor, onPress }: { visitor: QueuedVisitor; onPress: () => void }) {
  const theme = useTheme();
  const { flat_number, first_name, last_name, user_contact, user_image: image } = visitor;
  const contact = phoneNumber(user_contact, visitor.user_country_code);
  const host = { first_name, last_name, contact, image };
  const half = (heading: string, person: PersonLike, lines: string[]) => (
    <View style={[s.fill, styles.half]}>
      <Text style={theme.caption}>{heading}</Text>
      <Avatar person={person} />
      {lines.filter(Boolean).map((line, at) => (
        <Text key={at} style={[at ? theme.cardDescription : theme.cardTitle, s.centered]}>
          {line}
        </Text>
      ))}
    </View>
  );
  return (
    <View>
      <Press onPress={onPress} style={styles.halves}>
        {half('Host', host, [flat_number, fullName(host), contact])}
        <View style={styles.line} />
        {half('Visitor', asPerson(visitor), [visitor.name, visitor.contact])}
      </Press>
      <View style={styles.call}>
        <CallButton person={host} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  halves: { flexDirection: 'row', gap: space.small },
  half: { alignItems: 'center', gap: space.tiny },
  line: { width: 1, backgroundColor: divider },
  call: { position: 'absolute', top: space.huge, left: -space.small },
});
