import { PROFILE_SAVE_URL, PROFILE_URL } from '../../protocol/staffapps/profile.ts';
import { DetailsPage, editEntry, Menu } from '../common/blocks/details.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useLoad } from '../common/requests/loading.ts';
import { PersonCover } from '../common/society/people.tsx';
import { StaffFormPage, type StaffFormParams } from '../common/society/staff-form.tsx';
import { StaffFacts } from '../common/society/staff.tsx';

export function ProfileView({ navigation }: ScreenProps) {
  const load = useLoad(PROFILE_URL, {});
  const { data, designation } = load.response ?? {};
  const edit = editEntry(() => navigation.navigate('ProfileManage', { data, designation }));
  return (
    <DetailsPage title="Profile" load={load} right={data && <Menu actions={[edit]} />}>
      {({ data: person }) => (
        <>
          <PersonCover person={person} />
          <StaffFacts person={person} />
        </>
      )}
    </DetailsPage>
  );
}

export const ProfileManage = ({ navigation, route }: ScreenProps<StaffFormParams>) => (
  <StaffFormPage {...route.params} endpoint={PROFILE_SAVE_URL} onSaved={() => navigation.exitTo('ProfileView')} />
);
