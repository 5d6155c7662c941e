import { useState, type ComponentProps } from 'react';
import { ticketKinds, ticketViews } from '../../protocol/community/ticket-kinds.ts';
import {
  noFilter,
  type OptionLists,
  type Ticket,
  type TicketFilter,
  type TicketKind,
  type TicketView,
} from '../../protocol/community/tickets.ts';
import { Menu } from '../common/blocks/details.tsx';
import { FilterButton, useFilter } from '../common/blocks/filter.tsx';
import { ListScreen } from '../common/blocks/list.tsx';
import { Tabs } from '../common/blocks/tabs.tsx';
import { useNavigation } from '../common/navigation/navigation.tsx';
import { useDownloadActions } from '../common/requests/downloads.ts';
import { useLoad, useMarksRead } from '../common/requests/loading.ts';
import { listOf, rowsOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { useRole } from '../common/theme/role.tsx';
import { TicketCard } from './ticket-card.tsx';
import { TicketFilterPanel } from './ticket-filter.tsx';
import { formLists } from './ticket-forms.tsx';
import { wordingOf } from './ticket-texts.ts';

export const ComplainList = () => <KindList kind="complain" />;
export const ProposalList = () => <KindList kind="proposal" />;
export const SuggestionList = () => <KindList kind="suggestion" />;
export const TaskList = () => <KindList kind="task" />;
export const TodoList = () => <TicketList view="todo" load={useTickets('todo', noFilter)} />;

function useTickets(view: TicketView, filter: Partial<TicketFilter>) {
  const load = useLoad(ticketViews[view].list, filter);
  useMarksRead(load);
  return load;
}

/** The list of one kind with its actions: the committee and vendors filter and download, the committee and residents add. */
function KindList({ kind }: { kind: TicketKind }) {
  const role = useRole();
  const { navigate } = useNavigation();
  const { isDenied } = useRights();
  const { route, may, listPdf } = ticketKinds[kind];
  const filter = useFilter(noFilter, { keepsChoices: true });
  const load = filter.applyOnReload(useTickets(kind, role === 'user' ? {} : filter.applied));
  const lists: OptionLists | undefined = load.response;

  const download = useDownloadActions(filter.values).pdf(listPdf, wordingOf(kind, role).list);
  const mayAdd = role === 'user' || (role === 'admin' && !isDenied(may.add));

  return (
    <TicketList
      view={kind}
      load={load}
      right={
        lists &&
        role !== 'user' && (
          <>
            {kind !== 'task' && <FilterButton filter={filter} />}
            <Menu actions={[download]} />
          </>
        )
      }
      above={lists && <TicketFilterPanel kind={kind} lists={lists} filter={filter} onGo={load.reload} />}
      onAdd={lists && mayAdd ? () => navigate(`${route}Manage`, { data: {}, ...formLists(kind, lists) }) : undefined}
    />
  );
}

const tabs = ['Open/InProgress', 'Closed'] as const;

type ListProps = Pick<ComponentProps<typeof ListScreen>, 'right' | 'above' | 'onAdd'> & {
  view: TicketView;
  load: ReturnType<typeof useTickets>;
};

function TicketList({ view, load, right, above, onAdd }: ListProps) {
  const role = useRole();
  const { navigate } = useNavigation();
  const [tab, setTab] = useState<(typeof tabs)[number]>(tabs[0]);
  const hasTabs = role !== 'vendor';
  const { data, total, completed_data, completed_message = '' } = load.response ?? {};
  const isClosed = tab === 'Closed';
  const openAssignees = (data: Ticket) =>
    navigate(role === 'admin' ? 'ComplainAssign' : 'ComplainAssignList', { data });
  return (
    <ListScreen
      title={wordingOf(view, role).list}
      background="shaded"
      load={load}
      right={right}
      above={
        <>
          {above}
          {hasTabs && <Tabs names={tabs} chosen={tab} onChoose={setTab} />}
        </>
      }
      rows={hasTabs ? listOf(isClosed ? completed_data : data) : rowsOf({ data, total })}
      message={isClosed ? completed_message : undefined}
      onAdd={isClosed ? undefined : onAdd}
      row={ticket => (
        <TicketCard
          view={view}
          ticket={ticket}
          onOpen={() => navigate(`${ticketViews[view].route}Message`, { data: ticket })}
          onAssign={() => openAssignees(ticket)}
        />
      )}
    />
  );
}
