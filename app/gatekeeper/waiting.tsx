import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import {
  VISITOR_QUEUE_LIST_URL,
  type QueuedVisitor,
  type VisitorHost,
  type VisitorReason,
} from '../../protocol/gatekeeper/entries.ts';
import type { PushMessage } from '../../protocol/push.ts';
import { listMode, VISITOR_STATUS_UPDATE_URL, visitorStatus, type Decision } from '../../protocol/security/visitors.ts';
import { fullName, same } from '../../protocol/values.ts';
import { inform } from '../common/alerts.tsx';
import { Picker } from '../common/choices.tsx';
import { divider, ink } from '../common/colors.ts';
import { DecisionButtons } from '../common/decision.tsx';
import { Dialog } from '../common/dialogs.tsx';
import { Heading, TextField, useForm } from '../common/form.tsx';
import { Icon } from '../common/icon.tsx';
import { ListScreen } from '../common/list.tsx';
import { useAction, useLoad } from '../common/loading.ts';
import { useBackKey, type ScreenProps } from '../common/navigation.tsx';
import { Avatar, CallButton, type PersonLike } from '../common/people.tsx';
import { Button, Press } from '../common/press.tsx';
import { listOf } from '../common/responses.ts';
import { useTheme } from '../common/role.tsx';
import { Page } from '../common/screen.tsx';
import { SearchBox, useSearch } from '../common/search-box.tsx';
import { font, s, space } from '../common/theme.ts';
import { asPerson, byDay, VisitCard } from '../common/visits.tsx';
import { useDecisions } from './decisions.ts';
import { HostCard } from './host-card.tsx';

const { waiting, approved } = visitorStatus;
const secondsForHost = 60;

/** Counts by the clock, because timers stand still while the guard is on a call with the host. */
function useCountdown(seconds: number, isRunning: boolean) {
  const [end] = useState(() => Date.now() + seconds * 1000);
  const [left, setLeft] = useState(seconds);
  const ticks = isRunning && left > 0;
  useEffect(() => {
    if (!ticks) return;
    const timer = setInterval(() => setLeft(Math.max(0, Math.round((end - Date.now()) / 1000))), 1000);
    return () => clearInterval(timer);
  }, [end, ticks]);
  return left;
}

type WaitingParams = {
  visitor: { id: number; name?: string };
  member_detail?: VisitorHost;
  reasons?: VisitorReason[];
  /** The host's decision, if it came before this screen opened. */
  decision?: PushMessage;
};

export function GatekeeperVisitorWaiting({ navigation, route }: ScreenProps<WaitingParams>) {
  const theme = useTheme();
  const { visitor, member_detail: host, reasons } = route.params;
  const [result, setResult] = useState(route.params.decision);
  const [status, setStatus] = useState<Decision>();
  const grounds = useGrounds();
  const left = useCountdown(secondsForHost, !result);
  const toDashboard = () => navigation.navigate('Dashboard');
  useDecisions(decision => same(decision.id, visitor.id) && setResult(decision));
  useBackKey(() => {});
  const save = useAction(VISITOR_STATUS_UPDATE_URL, {
    title: 'Visitor Request',
    silent: true,
    async done({ message }, body) {
      if (message) await inform(reasonTitle(body.status), message);
      toDashboard();
    },
  });

  if (result) {
    const [icon, color] = same(result.status, approved) ? ['check', theme.credit_color] : ['ban', theme.debit_color];
    return (
      <Page title="Visitor Request" left={null}>
        <View role="status" style={[s.fill, s.center, s.gapWide]}>
          <View style={[s.center, styles.sign, { backgroundColor: color }]}>
            <Icon name={icon} style={styles.signIcon} />
          </View>
          <Text style={theme.waiting_text}>{result.message}</Text>
        </View>
        <Button text="Dashboard" color={theme.primary} onPress={toDashboard} />
      </Page>
    );
  }
  return (
    <Page title="Visitor Request" left={null}>
      <View style={[s.fill, s.center, s.gapWide]}>
        <Text style={[theme.main_title, s.centered]}>{visitor.name}</Text>
        <Text style={theme.waiting_text}>Your host has been notified of your arrival</Text>
        <Text style={[theme.description, s.centered]}>Please wait for them to approve your entry</Text>
        {left > 0 && (
          <Text role="timer" style={styles.countdown}>
            {left}
          </Text>
        )}
      </View>
      <Heading text="Host Information" />
      <HostCard host={host ?? {}} />
      {left === 0 && <DecisionButtons unconfirmed busy={save.busy} onDecide={decision => setStatus(decision.status)} />}
      <Button text="Dashboard" color={theme.primary} onPress={toDashboard} />
      <Text style={[theme.caption, s.centered]}>This visitor details added into queue.</Text>
      {status && (
        <ReasonDialog
          {...{ status, reasons, grounds }}
          visitor={{ name: visitor.name, flat_number: host?.flat_number }}
          onClose={() => setStatus(undefined)}
          onSubmit={() => {
            setStatus(undefined);
            void save.run({ ...host, ...grounds.values, id: visitor.id, status });
          }}
        />
      )}
    </Page>
  );
}

export function GatekeeperVisitorQueueList({ navigation }: ScreenProps) {
  const title = 'Visitor Queue';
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
  const { flat_number, first_name, last_name, user_contact: contact, user_image: image } = visitor;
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

const useGrounds = () => useForm<{ reason_id?: number; notes?: string }>({});
const reasonTitle = (status: Decision) => (status === approved ? 'Approval Reason' : 'Reject Reason');

type ReasonProps = {
  visitor: { name?: string; flat_number?: string };
  status: Decision;
  reasons?: VisitorReason[];
  grounds: ReturnType<typeof useGrounds>;
  busy?: boolean;
  onSubmit: () => void;
  onClose: () => void;
};

/** Asks why the guard decides in the host's place. It names the visitor, since the queue's rows can move under a tap. */
function ReasonDialog({ visitor, status, reasons, grounds, busy, onSubmit, onClose }: ReasonProps) {
  const theme = useTheme();
  return (
    <Dialog modal title={reasonTitle(status)} onClose={onClose}>
      <Text style={theme.main_title}>{[visitor.flat_number, visitor.name].filter(Boolean).join(': ')}</Text>
      <Picker label="Reason" placeholder="Select Reason" options={listOf(reasons)} {...grounds.of('reason_id')} />
      <TextField label="Note (optional)" kind="lines" max={500} {...grounds.of('notes')} />
      <Button text="Submit" color={theme.credit_color} busy={busy} onPress={onSubmit} />
    </Dialog>
  );
}

const styles = StyleSheet.create({
  countdown: { color: ink.strong, fontFamily: font.bold, fontSize: 72 },
  sign: { width: 140, height: 140, borderRadius: 70 },
  signIcon: { color: '#fff', fontSize: 80 },
  halves: { flexDirection: 'row', gap: space.small },
  half: { alignItems: 'center', gap: space.tiny },
  line: { width: 1, backgroundColor: divider },
  call: { position: 'absolute', top: space.huge, left: -space.small },
});
