import { Text } from 'react-native';
import { format_date } from '../../protocol/dates.ts';
import type { Named } from '../../protocol/options.ts';
import { adminMay } from '../../protocol/permissions.ts';
import {
  MEMBERHISTORY_DELETE_URL,
  MEMBERHISTORY_LIST_URL,
  MEMBERHISTORY_SAVE_URL,
  memberStatus,
  type Member,
  type PastMember,
} from '../../protocol/society/members.ts';
import { societyType } from '../../protocol/society/societies.ts';
import { assign_empty, blankIfZero, check_not_empty, fullName, phoneNumber, same } from '../../protocol/values.ts';
import { Picker } from '../common/blocks/choices.tsx';
import { DetailsPage, editEntry, emailFact, Facts, Menu, phoneFact } from '../common/blocks/details.tsx';
import { DateField, FormPage, Heading, PhoneField, TextField, useForm } from '../common/blocks/form.tsx';
import { ListScreen, Row } from '../common/blocks/list.tsx';
import { IconButton } from '../common/blocks/press.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad, useRow } from '../common/requests/loading.ts';
import { useMemberUser, useRights } from '../common/requests/session.ts';
import { deleteQuestion } from '../common/society/edit-menu.tsx';
import { Avatar, PersonCover } from '../common/society/people.tsx';
import { vehiclesFact } from '../common/society/vehicles.tsx';
import { useTheme } from '../common/theme/role.tsx';

type Unit = Pick<Member, 'unit_id' | 'flat_number'>;
type Params = { data: Partial<PastMember>; unit: Unit; unit_status: Named[] };

/** An unknown end of the period is left open. */
const periodOf = ({ start_date, end_date }: Partial<PastMember>) =>
  check_not_empty(start_date) || check_not_empty(end_date)
    ? `${format_date(start_date)} - ${format_date(end_date)}`.trim()
    : '';

export function AdminMemberHistoryList({ route, navigation: { navigate } }: ScreenProps<{ data: Unit }>) {
  const { data: unit } = route.params;
  const theme = useTheme();
  const { isDenied } = useRights();
  const load = useLoad(MEMBERHISTORY_LIST_URL, { unit_id: unit?.unit_id ?? 0 });
  const { users = [], message, unit_status = [] } = load.response?.data ?? {};
  const open = (route: 'MemberHistoryView' | 'MemberHistoryManage', data: Partial<PastMember>) =>
    navigate(route, { data, unit, unit_status });
  return (
    <ListScreen
      title={`${unit?.flat_number ?? ''} History`}
      load={load}
      rows={users}
      message={message}
      onAdd={load.response && !isDenied(adminMay.editPastMember) ? () => open('MemberHistoryManage', {}) : undefined}
      row={(past: PastMember) => (
        <Row
          left={<Avatar person={past} />}
          status={same(past.status, memberStatus.waiting) ? 'Not active' : undefined}
          onPress={() => open('MemberHistoryView', past)}
        >
          <Text style={theme.cardTitle}>{fullName(past)}</Text>
          {periodOf(past) !== '' && <Text style={theme.cardDescription}>{`Duration: ${periodOf(past)}`}</Text>}
          {check_not_empty(past.contact) && (
            <Text style={theme.cardDescription}>{`Contact: ${phoneNumber(past.contact, past.country_code_1)}`}</Text>
          )}
        </Row>
      )}
    />
  );
}

export function AdminMemberHistoryView({ route, navigation }: ScreenProps<Params>) {
  const { data = {}, unit } = route.params;
  const past = useRow(data, MEMBERHISTORY_LIST_URL, { unit_id: unit?.unit_id ?? 0 });
  const { isDenied, pwid } = useRights();
  const mayEdit = !isDenied(adminMay.editPastMember) && same(pwid, 0);
  const edit = () => navigation.navigate('MemberHistoryManage', { ...route.params, data: past });
  return (
    <DetailsPage title={assign_empty(past.flat_number)} right={mayEdit && <Menu actions={[editEntry(edit)]} />}>
      <PersonCover person={past} />
      <Facts
        facts={[
          phoneFact(past.contact, past.country_code_1),
          { icon: 'calendar', label: 'Duration', value: periodOf(past) },
          { icon: 'wrench', label: 'Work', value: past.work },
          emailFact(past.email),
          { icon: 'users', label: 'Family members Count', value: past.member_count },
          { icon: 'building-o', value: past.house_type },
          vehiclesFact(past.vehicle),
        ]}
      />
    </DetailsPage>
  );
}

export function AdminMemberHistoryManage({ route, navigation }: ScreenProps<Params>) {
  const { data: past = {}, unit, unit_status = [] } = route.params;
  const isCommercial = same(useMemberUser()?.type, societyType.commercial);
  const title = past.id ? 'Edit Member' : 'Add Member';
  const { unit_id, flat_number } = unit ?? {};
  const form = useForm<Partial<PastMember>>({
    unit_id,
    flat_number,
    country_code_1: '91',
    ...past,
    member_count: blankIfZero(past.member_count) || undefined,
  });
  const { unit_status_id, member_count = past.member_count } = form.values;
  const done = () => navigation.backTo('MemberHistoryList');
  const save = useAction(MEMBERHISTORY_SAVE_URL, { title, done });
  const remove = useAction(MEMBERHISTORY_DELETE_URL, { title, question: deleteQuestion, done });
  return (
    <FormPage
      title={title}
      right={past.id && <IconButton icon="trash" label="Delete" onPress={() => remove.run({ id: past.id! })} />}
      busy={save.busy || remove.busy}
      onSave={() =>
        save.run({ ...form.values, member_count, unit_status_id: unit_status_id ? [unit_status_id] : undefined })
      }
    >
      <Heading text={`Flat Number : ${assign_empty(form.values.flat_number)}`} />
      <Picker label="Type" placeholder="Select type" options={unit_status} {...form.of('unit_status_id')} />
      <TextField label="First Name" {...form.of('first_name')} />
      <TextField label="Last Name" {...form.of('last_name')} />
      <PhoneField
        label="Mobile Number"
        kind="phone"
        max={15}
        code={form.of('country_code_1')}
        number={form.of('contact')}
      />
      <TextField label="Email" kind="email" {...form.of('email')} />
      <DateField label="From" placeholder="From" {...form.of('start_date')} />
      <DateField label="To" placeholder="To" {...form.of('end_date')} />
      {!isCommercial && <TextField label="Family Members Count" kind="digits" {...form.of('member_count')} />}
    </FormPage>
  );
}
