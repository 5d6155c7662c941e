import { adminMay } from '../../protocol/permissions.ts';
import {
  MEMBER_DELETE_URL,
  MEMBER_DETAILES_URL,
  MEMBER_UPDATE_STATUS,
  memberAction,
  memberStatus,
  memberType,
  type ShownMember,
} from '../../protocol/society/members.ts';
import { unitStatus } from '../../protocol/units.ts';
import { fullName, same } from '../../protocol/values.ts';
import { deleteEntry, editEntry, Menu } from '../common/blocks/details.tsx';
import { Layer } from '../common/blocks/layers.tsx';
import { Loading } from '../common/blocks/press.tsx';
import { useNavigation } from '../common/navigation/navigation.tsx';
import { confirm } from '../common/requests/alerts.ts';
import { useAction } from '../common/requests/loading.ts';
import { useRights } from '../common/requests/session.ts';
import type { PersonLike } from '../common/society/people.tsx';

/** The title of the alerts on a member's page. */
export const title = 'Member Detail';

/** A rented unit has an owner and a tenant. */
export const isRented = ({ house_type_id }: ShownMember) => same(house_type_id, unitStatus.rented);

/** The form's record for a new owner or tenant of the member's unit. */
export const newMember = ({ unit_id, flat_number }: ShownMember, unit_status_id: number) => ({
  id: '' as const,
  unit_id,
  flat_number,
  unit_status_id,
});

/** What the committee can do with the member and their unit. */
export function MemberMenu({ member }: { member: ShownMember }) {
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
  const editOf = (text: string, unit_status_id: number) =>
    editEntry(() => find.run({ unit_id: member.unit_id, unit_status_id, rent_unit: 1 }), text);
  const edits = isRented(member)
    ? [editOf('Edit Rent', memberType.tenant), editOf('Edit Owner', memberType.owner)]
    : [editEntry(() => edit(member))];
  return { edits, busy: find.busy };
}

function useSwap({ id, is_admin, unit_status_id, flat_number }: ShownMember) {
  const { exitTo } = useNavigation();
  const change = useAction(MEMBER_UPDATE_STATUS, { title, silent: true, done: () => exitTo('MemberList') });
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

/** A rented unit has two such entries, and one deletes somebody else than the page shows. So they name their person. */
function useDeletion() {
  const { exitTo } = useNavigation();
  const remove = useAction(MEMBER_DELETE_URL, { title, done: () => exitTo('MemberList') });
  return ({ id, house_type, ...person }: PersonLike & { id?: number; status?: number; house_type?: string }) => {
    const name = house_type ? ` ${fullName(person)}` : '';
    const note = same(person.status, memberStatus.waiting) ? '' : '\nThis member will go to member history.';
    return deleteEntry(
      async () => (await confirm(title, `Are you sure to delete${name}?${note}`)) && remove.run({ id: id! }),
      house_type ? `Delete ${house_type}${name}` : undefined,
    );
  };
}
