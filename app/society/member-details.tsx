import { View } from 'react-native';
import { adminMay } from '../../protocol/permissions.ts';
import {
  inactiveText,
  MEMBER_DETAILES_URL,
  MEMBER_UPDATE_STATUS,
  memberAction,
  memberStatus,
  type MemberAction,
  type MemberRow,
  type ShownMember,
} from '../../protocol/society/members.ts';
import { fullName, same } from '../../protocol/values.ts';
import { DetailsPage, emailFact, Facts, phoneFact } from '../common/blocks/details.tsx';
import { Tag } from '../common/blocks/list.tsx';
import { Button, Paused } from '../common/blocks/press.tsx';
import { Frame, useFailureAlert, Waiting } from '../common/blocks/screen.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { confirm, inform } from '../common/requests/alerts.ts';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { useCommitteeMay, useRights } from '../common/requests/session.ts';
import { PersonCover } from '../common/society/people.tsx';
import { vehiclesFact } from '../common/society/vehicles.tsx';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';
import { copyText } from '../platform/phone.ts';
import { isRented, MemberMenu, newMember, title } from './member-menu.tsx';

/** A notification carries only a part of the row. */
type OpenedRow = Pick<MemberRow, 'id' | 'unit_id' | 'flat_number'> & Partial<MemberRow>;

export function MemberDetails({ route }: ScreenProps<{ data: OpenedRow }>) {
  const { data: row } = route.params;
  return row ? <Details key={row.id} row={row} /> : <Frame title={title} />;
}

function Details({ row }: { row: OpenedRow }) {
  const isCommittee = useRole() === 'admin';
  const load = useLoad(MEMBER_DETAILES_URL, { id: row.id });
  useFailureAlert(title, load);
  const loaded = load.response?.data === 404 ? undefined : load.response?.data;
  // Without the record, a list's row still has the name and number. A notification has no number.
  const standsIn = !load.loading && (!load.failure || row.contact !== undefined);
  const member = loaded ?? (standsIn ? (row as ShownMember) : undefined);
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
  const { exitTo } = useNavigation();
  const change = useAction(MEMBER_UPDATE_STATUS, { title, done: () => exitTo('MemberList') });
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
  const may = useCommitteeMay();
  const { navigate } = useNavigation();
  const { consumer_id = '' } = member;
  const copy = async () => {
    await copyText(consumer_id);
    await inform('', 'Copied!');
  };
  return (
    <>
      <Facts
        facts={[
          isCommittee && { icon: 'id-card-o', label: 'Consumer ID', value: consumer_id, onPress: copy },
          showsNumbers && phoneFact(member.contact, member.country_code_1),
          showsNumbers && phoneFact(member.contact2, member.country_code_2),
          { icon: 'briefcase', label: 'Business Type', value: member.business_type },
          { icon: 'wrench', label: 'Work', value: member.work },
          emailFact(member.email),
          isCommittee && { icon: 'user', label: 'Adult Count', value: member.member_count },
          isCommittee && { icon: 'child', label: 'Child Count', value: member.child_member_count },
        ]}
      />
      {isRented(member) && <OtherPerson member={member} showsNumbers={showsNumbers} />}
      <Facts
        heading="Unit"
        facts={[
          { icon: 'building-o', value: member.house_type },
          may(adminMay.seeBillHistory) && {
            icon: 'file-text-o',
            value: 'View Bill History',
            onPress: () => navigate('BillHistoryUnit', { data: member }),
          },
          may(adminMay.seePastMembers) && {
            icon: 'history',
            value: 'Manage Member History',
            onPress: () => navigate('MemberHistoryList', { data: member }),
          },
          isCommittee && { icon: 'arrows-alt', label: 'Square Feet', value: member.sq_feet },
          vehiclesFact(member.vehicle),
        ]}
      />
    </>
  );
}

/** The owner of a tenant's unit, or the tenant of an owner's. */
function OtherPerson({ member, showsNumbers }: FactsProps) {
  const may = useCommitteeMay();
  const { push } = useNavigation();
  const other = member.extra_details;
  if (!other) return null;
  const heading = `${other.house_type} Details`;
  if (other.id)
    return (
      <Facts
        heading={heading}
        facts={[
          { icon: 'user', label: 'Name', value: fullName(other) },
          showsNumbers && phoneFact(other.contact, other.country_code_1),
        ]}
      />
    );
  if (!may([adminMay.addMember, adminMay.editMemberOrAnnouncement])) return null;
  const add = () => push('MemberManage', { data: newMember(member, other.unit_status_id) });
  return <Facts facts={[{ icon: 'plus', value: `Add ${heading}`, onPress: add }]} />;
}
