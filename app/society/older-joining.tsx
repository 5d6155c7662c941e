import { uncheckedRoute } from '../../protocol/routes.ts';
import {
  APP_CODE_URL,
  CONTACT_US_URL,
  SOCIETY_UNIT_SAVE_URL,
  societyType,
  type SocietyLookup,
} from '../../protocol/society/societies.ts';
import { readWing, unitStatus, type SentWing } from '../../protocol/units.ts';
import { FormPage, Heading, TextField, useForm } from '../common/blocks/form.tsx';
import { Frame } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { showToast } from '../common/requests/alerts.ts';
import { useAction } from '../common/requests/loading.ts';
import { storeMembership, usePushToken } from '../common/requests/session.ts';
import { Floors, UnitGrid } from '../common/society/unit-grid.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { write } from '../platform/storage.ts';
import { JoinOrCreate, TypeAndName } from './founding.tsx';
import { CodeForm } from './joining.tsx';

/** The routes of the older joining flow. No navigator registers them, so navigating to one does nothing. */
const older = (route: 'Get_Started' | 'AppCode' | 'Contact' | 'UserRegisterWings') => uncheckedRoute(route);

export const UserGet_Started = ({ navigation: { navigate } }: ScreenProps) => (
  <JoinOrCreate
    onBack={() => navigate('Login')}
    onJoin={() => navigate(older('AppCode'))}
    onCreate={() => navigate(older('Contact'))}
  />
);

export function UserAppCode({ navigation: { navigate } }: ScreenProps) {
  const lookup = useAction(APP_CODE_URL, {
    title: 'App Code',
    silent: true,
    readOnly: true,
    done: ({ data }) => navigate(older('UserRegisterWings'), { data }),
  });
  const back = () => navigate(older('Get_Started'));
  return <CodeForm title="" onBack={back} lookup={lookup} field={{ placeholder: 'Enter Code' }} />;
}

export function UserRegisterWings({ navigation: { navigate }, route }: ScreenProps<{ data: SocietyLookup }>) {
  const { data } = route.params;
  const save = useAction(SOCIETY_UNIT_SAVE_URL, {
    title: 'Select Your Unit',
    question: ({ number }) => `Is ${number} your house?`,
    done: () => navigate('AnnouncementList'),
  });
  return (
    <Frame title="Wings" onBack={() => navigate(older('AppCode'))}>
      {!!data?.app?.id && <UnitGrid {...data} type={data.app.type} view="register" onUnit={save.run} />}
    </Frame>
  );
}

/** One wing, without a legend: every unit has the app's own colour. */
export function UserRegisterUnit({ navigation: { navigate }, route }: ScreenProps<{ data: SentWing; app: object }>) {
  const { primary, statusBar } = useTheme();
  const { data = {}, app } = route.params;
  const wing = readWing(data);
  const legend = [unitStatus.owner, unitStatus.unsold, unitStatus.rented].map(id => ({
    id,
    name: '',
    box_bg_color: primary,
    box_depth_color: statusBar,
  }));
  return (
    <Frame title="Unit View" onBack={() => navigate(older('UserRegisterWings'))}>
      <Floors
        floors={wing.floor_info}
        legend={legend}
        rows={false}
        onPress={unit => navigate(uncheckedRoute('Register'), { unit, app, wing })}
      />
    </Frame>
  );
}

/** Creates a society and its administrator's login in one request. */
export function UserContact({ navigation }: ScreenProps) {
  const app_token = usePushToken();
  const { values, of } = useForm({
    app_name: '',
    total_wings: '',
    type: societyType.building as number,
    first_name: '',
    last_name: '',
    address: '',
    mobile: '',
    email: '',
    password: '',
    total_unit: '',
  });
  const save = useAction(CONTACT_US_URL, {
    title: '',
    silent: true,
    async done(response) {
      await Promise.all([storeMembership(response), write({ rid: String(response.data.role_id) })]);
      showToast(response.message ?? '');
      navigation.reset('Drawer');
    },
  });
  return (
    <FormPage
      title="Building Details"
      onBack={() => navigation.navigate(older('Get_Started'))}
      saveText="Submit"
      busy={save.busy}
      onSave={() => save.run({ id: '', ...values, app_token })}
    >
      <TypeAndName type={of('type')} name={of('app_name')} />
      <TextField
        label={values.type === societyType.rowHouses ? 'Number of divisions' : 'Total Wings'}
        kind="digits"
        {...of('total_wings')}
      />
      <TextField
        label="Total Number of Units"
        kind="digits"
        note="Ex. 4 wings and each have 20 units then total units 20 * 4 = 80"
        {...of('total_unit')}
      />
      <TextField label="Address" kind="lines" {...of('address')} />
      <Heading text="Administrator Details" />
      <TextField label="First Name" {...of('first_name')} />
      <TextField label="Last Name" {...of('last_name')} />
      <TextField label="Mobile Number" kind="mobile" max={15} {...of('mobile')} />
      <TextField label="Email" kind="email" {...of('email')} />
      <TextField label="Password" kind="password" {...of('password')} />
    </FormPage>
  );
}
