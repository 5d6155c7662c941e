import { useState } from 'react';
import { Text, View } from 'react-native';
import {
  STAFF_OTP_SENT_URL,
  STAFF_SEARCH_USER_URL,
  STAFF_USER_DELETE_URL,
  STAFF_USER_LIST_URL,
  STAFF_USER_SAVE_URL,
  type Service,
  type StaffMember,
} from '../../protocol/security/staff.ts';
import { fullName, phoneNumber } from '../../protocol/values.ts';
import { ActionCard, Actions, type Action } from '../common/blocks/action-card.tsx';
import { deleteEntry, DetailsPage, editEntry, Menu } from '../common/blocks/details.tsx';
import { Dialog, HelpDialog } from '../common/blocks/dialogs.tsx';
import { TextField } from '../common/blocks/form.tsx';
import { ListScreen, Row } from '../common/blocks/list.tsx';
import { Button } from '../common/blocks/press.tsx';
import { Page } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad, useRow } from '../common/requests/loading.ts';
import { Avatar, CallButton, PersonCover } from '../common/society/people.tsx';
import { StaffFormPage, type StaffFormParams } from '../common/society/staff-form.tsx';
import { StaffFacts, StaffLines } from '../common/society/staff.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';
import { call } from '../platform/phone.ts';
import { useRegister } from './staff-register.ts';

const calling = ({ contact, country_code_1 }: StaffMember): Action => ({
  text: 'Call',
  icon: 'phone',
  onPress: () => void call(phoneNumber(contact, country_code_1)),
});

export function StaffList({ navigation: { navigate } }: ScreenProps) {
  const { title, isAdmin, mayAdd } = useRegister();
  const load = useLoad(STAFF_USER_LIST_URL, {});
  const { data: list, designation } = load.response ?? {};
  const row = (data: StaffMember) => {
    const attendance = { text: 'Attendance', icon: 'calendar', onPress: () => navigate('StaffAttendance', { data }) };
    const message = { text: 'Message', icon: 'send-o', onPress: () => navigate('StaffMessage', { data }) };
    const pass = { text: 'Gate Pass', icon: 'credit-card', onPress: () => navigate('GatePassStaff', { data }) };
    return (
      <ActionCard name={fullName(data)} actions={isAdmin ? [calling(data), attendance, message] : [pass, attendance]}>
        <Row
          left={<Avatar person={data} />}
          beside={!isAdmin && <CallButton person={data} />}
          onPress={() => navigate('StaffUserView', { data, designation })}
        >
          <StaffLines person={data} />
        </Row>
      </ActionCard>
    );
  };
  return (
    <ListScreen
      title={title}
      background="shaded"
      load={load}
      rows={list?.users}
      message={list?.message}
      onAdd={mayAdd && load.response ? () => navigate('StaffUserSearch', { designation }) : undefined}
      row={row}
    />
  );
}

export function StaffSearch({ navigation, route }: ScreenProps<{ designation?: Service[] }>) {
  const { designation } = route.params;
  const theme = useTheme();
  const { searchTitle: title, numberLabel, notFoundTitle, notFound, addNew } = useRegister();
  const [contact, setContact] = useState<string>();
  const [problem, setProblem] = useState('');
  const search = useAction(STAFF_SEARCH_USER_URL, {
    title,
    readOnly: true,
    silent: true,
    done: ({ total, data, message }) =>
      total > 0 && data
        ? navigation.navigate('StaffUserView', { page: 'add_staff', data, designation })
        : setProblem(message || notFound),
  });
  const submit = () => search.run({ contact });
  const register = () => {
    setProblem('');
    navigation.navigate('StaffUserManage', { data: { contact }, designation });
  };
  return (
    <Page title={title} busy={search.busy}>
      <TextField label={numberLabel} kind="mobile" value={contact} onChange={setContact} onSubmit={submit} />
      <Button text="Search" color={theme.credit_color} onPress={submit} />
      {!!problem && (
        <Dialog title={notFoundTitle} onClose={() => setProblem('')}>
          <Text style={theme.paragraph}>{problem}</Text>
          <Button text={addNew} color={theme.credit_color} onPress={register} />
        </Dialog>
      )}
    </Page>
  );
}

/** With `page`, the person comes from the search and is not linked yet. */
type ViewParams = { data: StaffMember; designation?: Service[]; page?: 'add_staff' };

export function StaffView({ navigation, route }: ScreenProps<ViewParams>) {
  const { data: opened, designation, page } = route.params;
  const isLinking = page === 'add_staff';
  const listed = useRow(opened, STAFF_USER_LIST_URL, {});
  const data = isLinking ? opened : listed;
  const theme = useTheme();
  const { title, linkFirst, mayEdit } = useRegister();
  const [showsHelp, setShowsHelp] = useState(false);
  const options = { title, question: 'Are you sure?', done: () => navigation.exitTo('StaffUserList') };
  const link = useAction(STAFF_OTP_SENT_URL, options);
  const remove = useAction(STAFF_USER_DELETE_URL, options);
  const menu = [
    editEntry(() => navigation.navigate('StaffUserManage', { data, designation })),
    deleteEntry(() => remove.run({ id: data.id }), 'Remove'),
  ];
  const showAttendance = () => (isLinking ? setShowsHelp(true) : navigation.navigate('StaffAttendance', { data }));
  return (
    <DetailsPage title={title} busy={link.busy || remove.busy} right={!isLinking && mayEdit && <Menu actions={menu} />}>
      <PersonCover person={data} />
      {isLinking && (
        <View style={[theme.shadow_container, s.gapWide]}>
          <Text style={[theme.paragraph, s.centered]}>Is {fullName(data)} working in your society?</Text>
          <Button
            text="Add"
            color={theme.credit_color}
            onPress={() => link.run({ id: data.id, contact: data.contact, otp_code: '', type: 'send_otp' })}
          />
        </View>
      )}
      <Actions
        name={fullName(data)}
        actions={[{ text: 'Attendance', icon: 'calendar', onPress: showAttendance }, calling(data)]}
      />
      <StaffFacts person={data} />
      {showsHelp && <HelpDialog title="Attendance" text={linkFirst} onClose={() => setShowsHelp(false)} />}
    </DetailsPage>
  );
}

export const StaffManage = ({ navigation, route }: ScreenProps<StaffFormParams>) => (
  <StaffFormPage {...route.params} endpoint={STAFF_USER_SAVE_URL} onSaved={() => navigation.exitTo('StaffUserList')} />
);
