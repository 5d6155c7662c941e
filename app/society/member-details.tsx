import { Text, View } from 'react-native';
import {
  MEMBER_DELETE_URL,
  MEMBER_DETAILES_URL,
  MEMBER_UPDATE_STATUS,
  type Member,
  type MemberCard,
  type MemberRow,
} from '../../protocol/society/members.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { assign_empty, check_not_empty, same } from '../../protocol/values.ts';
import { confirm, inform } from '../common/alerts.tsx';
import { Fact, Menu } from '../common/details.tsx';
import { Icon } from '../common/icon.tsx';
import { Layer } from '../common/layers.tsx';
import { Tag } from '../common/list.tsx';
import { useAction, useLoad } from '../common/loading.ts';
import { useNavigation, type ScreenProps } from '../common/navigation.tsx';
import { fullName, PersonCover, type PersonLike } from '../common/people.tsx';
import { Button, Loading, Press } from '../common/press.tsx';
import { useRole, useTheme } from '../common/role.tsx';
import { Frame, Scroll, useFailureAlert, Waiting } from '../common/screen.tsx';
import { useRights } from '../common/session.ts';
import { s } from '../common/theme.ts';
import { Vehicles } from '../common/vehicles.tsx';
import { call, copyText, sendMail } from '../platform/phone.ts';

const title = 'Member Detail';

/** The committee knows everything of a member, residents what is theirs to see. */
type Known = MemberCard & Partial<Member>;
/** A rented unit has an owner and a tenant. */
const isRented = ({ house_type_id }: Known) => same(house_type_id, 3);
/** For the form: somebody whom the member's unit lacks. */
const missing = ({ unit_id, flat_number }: Known, unit_status_id: number) => ({
  id: '',
  unit_id,
  flat_number,
  unit_status_id,
});

function useBackToRegister() {
  const { navigate } = useNavigation();
  return () => navigate('MemberList', { refresh: true });
}

export function MemberDetails({ route }: ScreenProps<{ data: MemberRow }>) {
  const { data: row } = route.params;
  return row ? <Details key={row.id} row={row} /> : <Frame title={title} />;
}

function Details({ row }: { row: MemberRow }) {
  const isCommittee = useRole() === 'admin';
  const load = useLoad(MEMBER_DETAILES_URL, { id: row.id });
  useFailureAlert(title, load);
  const known = load.response?.data as Known | undefined;
  // After a failure the row that was tapped still tells whom to call.
  const member = known ?? (load.failure && !load.loading ? (row as Known) : undefined);
  return (
    <Frame title={row.flat_number} right={isCommittee && known && <MemberMenu member={known} />}>
      {member ? (
        <Scroll load={load}>
          <PersonCover person={member} />
          {isCommittee && <Standing member={member} />}
          <Facts member={member} showsNumbers={isCommittee || !same(load.response?.contact_hide ?? 0, 0)} />
        </Scroll>
      ) : (
        <Waiting load={load} />
      )}
    </Frame>
  );
}

/** What the member is in a rented unit, and the request that waits for a decision. */
function Standing({ member }: { member: Known }) {
  const { isDenied } = useRights();
  const back = useBackToRegister();
  const change = useAction(MEMBER_UPDATE_STATUS, { title, done: back });
  const { id, is_admin, flat_number, personal_house_type = '', personal_box_bg_color = '' } = member;
  const decision = (text: string, color: string, status: 1 | 3, question: string) => (
    <Button
      text={text}
      color={color}
      busy={change.busy}
      style={s.fill}
      onPress={async () => {
        if (await confirm(`Status - ${flat_number}`, question)) await change.run({ id, status, is_admin });
      }}
    />
  );
  return (
    <>
      {isRented(member) && (
        <View style={s.center}>
          <Tag text={personal_house_type} color={personal_box_bg_color} />
        </View>
      )}
      {same(member.status, 0) && !isDenied(adminMay.decideJoinRequest) && (
        <View style={[s.row, s.gap]}>
          {decision('Activate', '#1CC83E', 1, 'Are you sure you want to make this person active?')}
          {decision('Decline', '#FF1B43', 3, 'Are you sure you want to decline this person request?')}
        </View>
      )}
    </>
  );
}

function Facts({ member, showsNumbers }: { member: Known; showsNumbers: boolean }) {
  const isCommittee = useRole() === 'admin';
  const { isDenied } = useRights();
  const { navigate } = useNavigation();
  const { consumer_id, contact, contact2, business_type, work, email, vehicle } = member;
  const copy = async () => {
    await copyText(consumer_id!);
    await inform('', 'Copied!');
  };
  return (
    <>
      {isCommittee && <Fact icon="id-card-o" label="Consumer ID" value={consumer_id} onPress={copy} />}
      {showsNumbers && (
        <>
          <Fact icon="phone" label="Mobile" value={contact} onPress={() => call(contact)} />
          <Fact icon="phone" label="Mobile" value={contact2} onPress={() => call(contact2)} />
        </>
      )}
      <Fact icon="briefcase" label="Business Type" value={business_type} />
      <Fact icon="wrench" label="Work" value={work} />
      <Fact icon="envelope" label="Email" value={email} onPress={() => sendMail(email)} />
      {isCommittee && (
        <>
          <Fact icon="user" label="Adult Count" value={assign_empty(member.member_count)} />
          <Fact icon="child" label="Child Count" value={assign_empty(member.child_member_count)} />
        </>
      )}
      {isRented(member) && <OtherPerson member={member} showsNumber={showsNumbers} />}
      <Fact icon="building-o" value={member.house_type} />
      {isCommittee && (
        <>
          {!isDenied(adminMay.seeBillHistory) && (
            <Link
              icon="file-text-o"
              text="View Bill History"
              onPress={() => navigate('BillHistoryUnit', { data: member })}
            />
          )}
          {!isDenied(adminMay.seePastMembers) && (
            <Link
              icon="history"
              text="Manage Member History"
              onPress={() => navigate('MemberHistoryList', { data: member })}
            />
          )}
          <Fact icon="arrows-alt" label="Square Feet" value={assign_empty(member.sq_feet)} />
        </>
      )}
      {vehicle?.length > 0 && <Vehicles vehicles={vehicle} />}
    </>
  );
}

/** A card that leads to another screen. */
function Link({ icon, text, onPress }: { icon: string; text: string; onPress: () => void }) {
  const theme = useTheme();
  return (
    <Press label={text} onPress={onPress} style={[theme.shadow_container, s.row, s.gapWide]}>
      <Icon name={icon} style={{ fontSize: 18, color: theme.primary }} />
      <Text style={[theme.label_title, s.fill]}>{text}</Text>
      <Icon name="angle-right" style={theme.card_next_icon} />
    </Press>
  );
}

/** The owner of a tenant's unit, or the tenant of an owner's. */
function OtherPerson({ member, showsNumber }: { member: Known; showsNumber: boolean }) {
  const theme = useTheme();
  const isCommittee = useRole() === 'admin';
  const { isDenied } = useRights();
  const { push } = useNavigation();
  const other = member.extra_details;
  if (!other) return null;
  const { id, unit_status_id, house_type, contact } = other;
  if (!id) {
    if (!isCommittee || isDenied([adminMay.addMember, adminMay.editMemberOrAnnouncement])) return null;
    const add = () => push('MemberManage', { data: missing(member, unit_status_id) });
    return <Link text={`Add ${house_type} Details`} icon="plus" onPress={add} />;
  }
  const number = showsNumber && check_not_empty(contact) ? contact : undefined;
  const style = [theme.shadow_container, s.gap];
  const content = (
    <>
      <Text style={theme.main_title}>{house_type} Details</Text>
      <Text style={theme.label_title}>{fullName(other)}</Text>
      {number && <Text style={theme.cardDescription}>{number}</Text>}
    </>
  );
  if (!number) return <View style={style}>{content}</View>;
  return (
    <Press onPress={() => void call(number)} style={style}>
      {content}
    </Press>
  );
}

/** What the committee can do with the member and their unit. */
function MemberMenu({ member }: { member: Known }) {
  const { isDenied } = useRights();
  const { navigate } = useNavigation();
  const { edits, busy } = useEdits(member);
  const swap = useSwap(member);
  const deletionOf = useDeletion();
  const { openMemberMenu, deleteMember, seeBillHistory, seePastMembers } = adminMay;
  if (isDenied([openMemberMenu, deleteMember, seeBillHistory, seePastMembers])) return null;

  const { unit_id, extra_details: other } = member;
  const deletions = [deletionOf({ ...member, house_type: isRented(member) ? member.personal_house_type : '' })];
  // An owner can be registered on another unit, and stays there.
  if (other?.id && same(other.unit_id ?? unit_id, unit_id)) deletions.push(deletionOf(other));
  const actions = [
    ...(isDenied(adminMay.editMemberOrAnnouncement) ? [] : edits),
    isRented(member) && !isDenied(adminMay.swapOwnerAndTenant) && swap,
    !isDenied(seePastMembers) && {
      text: 'Member History',
      icon: 'history',
      onPress: () => navigate('MemberHistoryList', { data: member }),
    },
    !isDenied(seeBillHistory) && {
      text: 'Bill History',
      icon: 'file-text-o',
      onPress: () => navigate('BillHistoryUnit', { data: member }),
    },
    ...(isDenied(deleteMember) ? [] : deletions),
  ];
  return (
    <>
      <Menu actions={actions} />
      {busy && (
        <Layer onBack={() => {}}>
          <Loading />
        </Layer>
      )}
    </>
  );
}

/** A rented unit offers both of its people, also the one who is missing. */
function useEdits(member: Known) {
  const { navigate } = useNavigation();
  const edit = (data: object) => navigate('MemberManage', { data });
  const find = useAction(MEMBER_DETAILES_URL, {
    title,
    silent: true,
    done: ({ data }, { unit_status_id }) => edit(data === 404 ? missing(member, unit_status_id!) : data),
  });
  const icon = 'pencil';
  const editOf = (text: string, unit_status_id: number) => ({
    text,
    icon,
    onPress: () => find.run({ unit_id: member.unit_id, unit_status_id, rent_unit: 1 }),
  });
  const edits = isRented(member)
    ? [editOf('Edit Rent', 3), editOf('Edit Owner', 1)]
    : [{ text: 'Edit', icon, onPress: () => edit(member) }];
  return { edits, busy: find.busy };
}

function useSwap({ id, is_admin, unit_status_id, flat_number }: Known) {
  const back = useBackToRegister();
  const change = useAction(MEMBER_UPDATE_STATUS, { title, silent: true, done: back });
  const isOwner = same(unit_status_id, 1);
  const question = isOwner
    ? 'Are you sure?\nThis will mark owner person as rented and rented person mark as owner'
    : 'Are you sure?\nThis will mark rented person as owner and owner person mark as rented.';
  return {
    text: isOwner ? 'Swap - Owner/Rent' : 'Swap - Rent/Owner',
    icon: 'exchange',
    onPress: async () => {
      if (await confirm(`Make  - ${flat_number}`, question)) await change.run({ id, status: 5, is_admin });
    },
  };
}

/** Every question says who will be gone. */
function useDeletion() {
  const back = useBackToRegister();
  const remove = useAction(MEMBER_DELETE_URL, { title, done: back });
  return ({ id, house_type, ...person }: PersonLike & { id?: number; status?: number; house_type?: string }) => ({
    text: ['Delete', house_type, fullName(person)].filter(Boolean).join(' '),
    icon: 'trash',
    onPress: async () => {
      const fate = same(person.status, 0) ? '' : '\nThis member will go to member history.';
      if (await confirm(title, `Are you sure to delete ${fullName(person)}?${fate}`)) await remove.run({ id: id! });
    },
  });
}
