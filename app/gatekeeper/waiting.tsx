import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import type { VisitorHost, VisitorReason } from '../../protocol/gatekeeper/entries.ts';
import type { PushMessage } from '../../protocol/push.ts';
import {
  VISITOR_DETAILS_URL,
  VISITOR_STATUS_UPDATE_URL,
  visitorStatus,
  type Decision,
} from '../../protocol/security/visitors.ts';
import { same } from '../../protocol/values.ts';
import { DecisionButtons } from '../common/blocks/decision.tsx';
import { Heading } from '../common/blocks/form.tsx';
import { Button } from '../common/blocks/press.tsx';
import { Page } from '../common/blocks/screen.tsx';
import { useBackKey, type ScreenProps } from '../common/navigation/navigation.tsx';
import { inform } from '../common/requests/alerts.ts';
import { useAction } from '../common/requests/loading.ts';
import { ink } from '../common/theme/colors.ts';
import { Icon } from '../common/theme/icon.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { font, s } from '../common/theme/theme.ts';
import { useDecisions, useOnReturn } from './decisions.ts';
import { HostCard } from './host-card.tsx';
import { ReasonDialog, reasonTitle, useGrounds } from './reason-dialog.tsx';

const title = 'Visitor Request';
const { approved, rejected } = visitorStatus;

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
  /** For how many seconds the host has the word. */
  wait?: number;
  /** Why nobody could be asked. */
  unasked?: string;
};

/** What has been decided about the visitor: as it is pushed, or as the server has it when the guard returns to the app. */
function useResult({ visitor, decision }: WaitingParams) {
  const [result, setResult] = useState(decision);
  useDecisions(pushed => same(pushed.id, visitor.id) && setResult(pushed));
  const details = useAction(VISITOR_DETAILS_URL, {
    title,
    silent: true,
    readOnly: true,
    done({ data }) {
      if (!same(data?.status, approved) && !same(data?.status, rejected)) return;
      setResult({ status: `${data.status}`, message: `${data.name}: ${data.status_name} by ${data.decision_name}` });
    },
  });
  useOnReturn(() => result || details.run({ id: visitor.id }));
  return result;
}

export function GatekeeperVisitorWaiting({ navigation, route }: ScreenProps<WaitingParams>) {
  const theme = useTheme();
  const { visitor, member_detail: host, reasons, wait = 60, unasked } = route.params;
  const result = useResult(route.params);
  const [status, setStatus] = useState<Decision>();
  const grounds = useGrounds();
  const left = useCountdown(wait, !result);
  const toDashboard = () => navigation.navigate('Dashboard');
  useBackKey(() => {});
  const save = useAction(VISITOR_STATUS_UPDATE_URL, {
    title,
    silent: true,
    async done({ message }, body) {
      if (message) await inform(reasonTitle(body.status), message);
      toDashboard();
    },
  });

  if (result) {
    const [icon, color] = same(result.status, approved) ? ['check', theme.credit_color] : ['ban', theme.debit_color];
    return (
      <Page title={title} left={null}>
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
    <Page title={title} left={null}>
      <View style={[s.fill, s.center, s.gapWide]}>
        <Text style={[theme.main_title, s.centered]}>{visitor.name}</Text>
        <Text style={theme.waiting_text}>{unasked ?? 'Your host has been notified of your arrival'}</Text>
        <Text style={[theme.description, s.centered]}>
          {unasked ? 'Please decide in their place' : 'Please wait for them to approve your entry'}
        </Text>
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

const styles = StyleSheet.create({
  countdown: { color: ink.strong, fontFamily: font.bold, fontSize: 72 },
  sign: { width: 140, height: 140, borderRadius: 70 },
  signIcon: { color: '#fff', fontSize: 80 },
});
