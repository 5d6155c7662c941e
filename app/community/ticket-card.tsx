import { StyleSheet, Text, View } from 'react-native';
import type { Ticket, TicketView } from '../../protocol/community/tickets.ts';
import { format_date } from '../../protocol/dates.ts';
import { assign_empty, same } from '../../protocol/values.ts';
import { ActionCard } from '../common/blocks/action-card.tsx';
import { Tag } from '../common/blocks/list.tsx';
import { Press } from '../common/blocks/press.tsx';
import { listOf } from '../common/requests/responses.ts';
import { ink } from '../common/theme/colors.ts';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';

/** "Priority: High", with the value in its colour. */
export function TicketFact({ label, value, color }: { label: string; value?: string; color?: string }) {
  const theme = useTheme();
  return (
    <Text style={[theme.cardLabel, s.shrink, { color: ink.muted }]}>
      {label}: <Text style={{ color: color || ink.normal }}>{assign_empty(value)}</Text>
    </Text>
  );
}

type CardProps = { view: TicketView; ticket: Ticket; onOpen: () => void; onAssign: () => void };

/** A row of a list. What it shows beside the name, the priority and the type depends on the kind and the role. */
export function TicketCard({ view, ticket, onOpen, onAssign }: CardProps) {
  const theme = useTheme();
  const role = useRole();
  const isTask = view === 'task' || view === 'todo';
  const isComplaint = view === 'complain';
  const status = assign_empty(ticket.status_name);
  const assignees = listOf(ticket.assign_data).map(({ name }) => name);
  const dates = Object.entries({ 'Start Date': ticket.start_date, 'End Date': ticket.end_date });
  return (
    <ActionCard
      actions={[
        isComplaint &&
          role === 'admin' &&
          !same(ticket.may_change, 0) && { icon: 'users', text: 'Assign Complain', onPress: onAssign },
        isComplaint && role === 'user' && { icon: 'phone', text: 'Assign', onPress: onAssign },
        isComplaint && { icon: 'send-o', text: 'Message', onPress: onOpen },
      ]}
    >
      <Press onPress={onOpen} style={styles.body}>
        <View style={[s.between, s.gap]}>
          <View style={s.fill}>
            <Text style={theme.cardTitle}>{ticket.name}</Text>
          </View>
          {!!status && <Tag text={status} color={ticket.color || undefined} />}
        </View>
        <View style={[s.between, s.gap]}>
          <TicketFact label="Priority" value={ticket.prority_name} color={ticket.prority_color} />
          {!isTask && <Text style={theme.caption}>{format_date(ticket.created_at)}</Text>}
        </View>
        <View style={[s.between, s.gap]}>
          <TicketFact label="Type" value={ticket.cat_name} color={ticket.cat_color} />
          {!isTask && (isComplaint || role === 'admin') && (
            <Text style={theme.caption}>{same(ticket.is_public, 1) ? 'Public' : 'Private'}</Text>
          )}
        </View>
        <TicketFact
          label={isComplaint && role !== 'admin' ? 'Complained by' : 'Created by'}
          value={ticket.created_name}
        />
        {(isTask || (isComplaint && role === 'admin')) && <TicketFact label="Assign To" value={assignees.join(', ')} />}
        {isTask && (
          <View style={[s.between, s.wrap, s.gap]}>
            {dates.map(
              ([label, date]) =>
                !!format_date(date) && (
                  <Text
                    key={label}
                    style={[
                      theme.cardLabel,
                      role !== 'worker' && [theme.visitor_in_time_box, styles.framed],
                      { color: theme.credit_color },
                    ]}
                  >
                    {`${label}: ${format_date(date)}`}
                  </Text>
                ),
            )}
          </View>
        )}
      </Press>
    </ActionCard>
  );
}

const styles = StyleSheet.create({
  body: { padding: space.medium, paddingHorizontal: space.large, gap: space.tiny },
  framed: { paddingHorizontal: space.tiny },
});
