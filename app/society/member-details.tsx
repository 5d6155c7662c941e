import { View } from 'react-native';
import {
  inactiveText,
  MEMBER_DELETE_URL,
  MEMBER_DETAILES_URL,
  MEMBER_UPDATE_STATUS,
  memberAction,
  memberStatus,
  memberType,
  type Member,
  type MemberCard,
  type MemberRow,
  type MemberAction,
} from '../../protocol/society/members.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { unitStatus } from '../../protocol/units.ts';
import { blankIfZero, fullName, same } from '../../protocol/values.ts';
import { confirm, inform } from '../common/alerts.tsx';
import { DetailsPage, emailFact, Facts, Menu, PersonCover, phoneFact } from '../common/details.tsx';
import { Layer } from '../common/layers.tsx';
import { Tag } from '../common/list.tsx';
import { useAction, useLoad } from '../common/loading.ts';
import { useNavigation, type ScreenProps } from '../common/navigation.tsx';
import { type PersonLike } from '../common/people.tsx';
import { Button, Paused, Loading } from '../common/press.tsx';
import { useRole, useTheme } from '../common/role.tsx';
import { Frame, useFailureAlert, Waiting } from '../common/screen.tsx';
import { useRights } from '../common/session.ts';
import { s } from '../common/theme.ts';
import { vehiclesFact } from '../common/vehicles.tsx';
import { copyText } from '../platform/phone.ts';

const title = 'Member Detail';

/** The committee gets the whole record, residents only the card. */
type ShownMember = MemberCard & Partial<Member>;
/** A rented unit has an owner and a tenant. */
const isRented = ({ house_type_id }: ShownMember) => same(house_type_id, unitStatus.rented);
/** The form's record for a new owner or tenant of the member's unit. */
const newMember = ({ unit_id, flat_number }: ShownMember, unit_status_id: number) => ({
  id: '' as const,
  unit_id,
  flat_number,
  unit_status_id,
});

function useBackToRegister() {
  const { exitTo } = useNavigation();
  return () => exitTo('MemberList');
}

export function MemberDetails({ route }: ScreenProps<{ data: MemberRow }>) {
  const { data: row } = route.params;
  return row ? <Details key={row.id} row={row} /> : <Frame title={title} />;
}

function Details({ row }: { row: MemberRow }) {
  const isCommittee = useRole() === 'admin';
  const load = useLoad(MEMBER_DETAILES_URL, { id: row.id });
  useFailureAlert(title, load);
  const loaded = load.response?.data as ShownMember | undefined;
  // Without the record, show the list's row: it still has the name and number.
  const member = loaded ?? (!load.loading ? (row as ShownMember) : undefined);
  return (
    <DetailsPage
      title={row.flat_number}
      right={
        isCommittee &&
        loaded && (
          <Paused when={load.outdated}>
            <MemberMenu member={loaded} />
          </Paused>
        )
      }
    >
      {member ? (
        <>
          <PersonCover person={member}>{isCommittee && <Tags member={member} />}</PersonCover>
          {isCommittee && same(member.status, memberStatus.waiting) && <Decision member={member} />}
          <MemberFacts member={member} showsNumbers={isCommittee || !same(load.response?.contact_hide ?? 0, 0)} />
          {isCommittee && <HistoryLinks member={member} />}
        </>
      ) : (
        <Waiting load={load} />
      )}
    </DetailsPage>
  );
}

function Tags({ member }: { member: ShownMember }) {
  const { personal_house_type, personal_box_bg_color } = member;
  const inactive = inactiveText(member.status);
  return (
    <>
      {isRented(member) && !!personal_house_type && <Tag text={personal_house_type} color={personal_box_bg_color} />}
      {inactive && <Tag text={inactive} />}
    </>
  );
}

/** The buttons that decide a join request. */
function Decision({ member: { id, is_admin, flat_number } }: { member: ShownMember }) {
  const theme = useTheme();
  const { isDenied } = useRights();
  const back = useBackToRegister();
  const change = useAction(MEMBER_UPDATE_STATUS, { title, done: back });
  if (isDenied(adminMay.decideJoinRequest)) return null;
  const button = (text: string, color: string, status: MemberAction, question: string) => (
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
    <View style={[s.row, s.gap]}>
      {button('Activate', '#1CC83E', memberAction.accept, 'Are you sure you want to make this person active?')}
      {button(
        'Decline',
        theme.debit_color,
        memberAction.decline,
        'Are you sure you want to decline this person request?',
      )}
    </View>
  );
}

type FactsProps = { member: ShownMember; showsNumbers: boolean };

function MemberFacts({ member, showsNumbers }: FactsProps) {
  const isCommittee = useRole() === 'admin';
  const { consumer_id = '' } = member;
  const numbers = showsNumbers ? [member.contact, member.contact2] : [];
  const copy = async () => {
    await copyText(consumer_id);
    await inform('', 'Copied!');
  };
  return (
    <>
      <Facts facts={[...numbers.map(phoneFact), emailFact(member.email)]} />
      <Facts
        facts={[
          { icon: 'briefcase', label: 'Business Type', value: member.business_type },
          { icon: 'wrench', label: 'Work', value: member.work },
          isCommittee && { icon: 'user', label: 'Adult Count', value: blankIfZero(member.member_count) },
          isCommittee && { icon: 'child', label: 'Child Count', value: blankIfZero(member.child_member_count) },
        ]}
      />
      {isRented(member) && <OtherPerson member={member} showsNumbers={showsNumbers} />}
      <Facts
        heading="Unit"
        facts={[
          { icon: 'building-o', label: 'Type', value: member.house_type },
          isCommittee && { icon: 'id-card-o', label: 'Consumer ID', value: consumer_id, onPress: copy },
          isCommittee && { icon: 'arrows-alt', label: 'Square Feet', value: blankIfZero(member.sq_feet) },
          vehiclesFact(member.vehicle),
        ]}
      />
    </>
  );
}

function HistoryLinks({ member }: { member: ShownMember }) {
  const { isDenied } = useRights();
  const { navigate } = useNavigation();
  return (
    <Facts
      facts={[
        !isDenied(adminMay.seeBillHistory) && {
          icon: 'file-text-o',
          value: 'View Bill History',
          onPress: () => navigate('BillHistoryUnit', { data: member }),
        },
        !isDenied(adminMay.seePastMembers) && {
          icon: 'history',
          value: 'Manage Member History',
          onPress: () => navigate('MemberHistoryList', { data: member }),
        },
      ]}
    />
  );
}

/** The owner of a tenant's unit, or the tenant of an owner's. */
function OtherPerson({ member, showsNumbers }: FactsProps) {
  const isCommittee = useRole() === 'admin';
  const { isDenied } = useRights();
  const { push } = useNavigation();
  const other = member.extra_details;
  if (!other) return null;
  const heading = `${other.house_type} Details`;
  if (other.id)
    return (
      <Facts
        heading={heading}
        facts={[{ icon: 'user', label: 'Name', value: fullName(other) }, showsNumbers && phoneFact(other.contact)]}
      />
    );
  if (!isCommittee || isDenied([adminMay.addMember, adminMay.editMemberOrAnnouncement])) return null;
  const add = () => push('MemberManage', { data: newMember(member, other.unit_status_id) });
  return <Facts facts={[{ icon: 'plus', value: `Add ${heading}`, onPress: add }]} />;
}

/** What the committee can do with the member and their unit. */
function MemberMenu({ member }: { member: ShownMember }) {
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

/** A rented unit offers to edit its owner and its tenant, even one that does not exist yet. */
function useEdits(member: ShownMember) {
  const { navigate } = useNavigation();
  const edit = (data: ShownMember | ReturnType<typeof newMember>) => navigate('MemberManage', { data });
  const find = useAction(MEMBER_DETAILES_URL, {
    title,
    silent: true,
    readOnly: true,
    done: ({ data }, { unit_status_id }) => edit(data === 404 ? newMember(member, unit_status_id!) : data),
  });
  const icon = 'pencil';
  const editOf = (text: string, unit_status_id: number) => ({
    text,
    icon,
    onPress: () => find.run({ unit_id: member.unit_id, unit_status_id, rent_unit: 1 }),
  });
  const edits = isRented(member)
    ? [editOf('Edit Rent', memberType.tenant), editOf('Edit Owner', memberType.owner)]
    : [{ text: 'Edit', icon, onPress: () => edit(member) }];
  return { edits, busy: find.busy };
}

function useSwap({ id, is_admin, unit_status_id, flat_number }: ShownMember) {
  const back = useBackToRegister();
  const change = useAction(MEMBER_UPDATE_STATUS, { title, silent: true, done: back });
  const isOwner = same(unit_status_id, memberType.owner);
  const question = isOwner
    ? 'Are you sure?\nThis will mark owner person as rented and rented person mark as owner'
    : 'Are you sure?\nThis will mark rented person as owner and owner person mark as rented.';
  return {
    text: isOwner ? 'Swap - Owner/Rent' : 'Swap - Rent/Owner',
    icon: 'exchange',
    onPress: async () => {
      if (await confirm(`Make  - ${flat_number}`, question))
        await change.run({ id, status: memberAction.swap, is_admin });
    },
  };
}

/** The menu entry and its question both name the person to delete. */
function useDeletion() {
  const back = useBackToRegister();
  const remove = useAction(MEMBER_DELETE_URL, { title, done: back });
  return ({ id, house_type, ...person }: PersonLike & { id?: number; status?: number; house_type?: string }) => ({
    text: ['Delete', house_type, fullName(person)].filter(Boolean).join(' '),
    icon: 'trash',
    destructive: true,
    onPress: async () => {
      const note = same(person.status, memberStatus.waiting) ? '' : '\nThis member will go to member history.';
      if (await confirm(title, `Are you sure to delete ${fullName(person)}?${note}`)) await remove.run({ id: id! });
    },
  });
}
