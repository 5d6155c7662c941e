import { Text, View } from 'react-native';
import {
  GATEPASS_SAVE_URL,
  GATEPASS_STAFF_SAVE_URL,
  type GatePass,
  type HelperPassForm,
  type PassForm,
  type PassOptions,
  type Validity,
} from '../../protocol/security/gate-passes.ts';
import type { StaffMember } from '../../protocol/security/staff.ts';
import { assign_empty, check_not_empty, fullName, phoneNumber } from '../../protocol/values.ts';
import { Picker } from '../common/blocks/choices.tsx';
import { DateField, FormPage, PictureField, TextField, useForm } from '../common/blocks/form.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useToday } from '../common/requests/today.ts';
import { passPicture } from '../common/society/passes.tsx';
import { CallButton } from '../common/society/people.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';

const title = 'Create Gate Pass';
const noDates = { start_date: '', end_date: '' };

/** A reissue starts from the old pass, without its id and its dates. */
function startOfPass(data?: Partial<GatePass>): PassForm & { id?: string } {
  if (!data) return { total_person: '1' };
  if (!data.id) return {};
  const { image, ...pass } = data;
  return {
    ...pass,
    ...noDates,
    id: '',
    total_person: assign_empty(pass.total_person),
    email: assign_empty(pass.email),
    address: assign_empty(pass.address),
    ...(check_not_empty(image) && { reissue_image: image }),
  };
}

export function GatePassManage({
  navigation,
  route,
}: ScreenProps<PassOptions & { data?: Partial<GatePass>; page?: 'reissue' }>) {
  const { data, type, purpose } = route.params;
  const form = useForm(startOfPass(data));
  const toList = () => navigation.exitTo('GatePassList');
  const save = useAction(GATEPASS_SAVE_URL, { title: 'Gate Pass', done: toList });
  return (
    <FormPage title={title} onBack={toList} busy={save.busy} onSave={() => save.run(form.values)}>
      <PictureField round title="Profile" stored={passPicture(data ?? {})} busy={save.busy} {...form.of('image')} />
      <TextField label="Name" {...form.of('name')} />
      <TextField label="Mobile Number" kind="mobile" {...form.of('contact')} />
      <Picker label="Type" placeholder="Select Type" options={listOf(type)} {...form.of('type_id')} />
      <ValidityFields {...form} />
      <TextField label="Email (optional)" kind="email" {...form.of('email')} />
      <Picker
        label="Purpose (optional)"
        placeholder="Select Purpose"
        options={listOf(purpose)}
        {...form.of('purpose_id')}
      />
      <TextField label="Number Of Persons (optional)" kind="digits" {...form.of('total_person')} />
      <TextField label="Address (optional)" kind="lines" {...form.of('address')} />
    </FormPage>
  );
}

type HelperParams = { data: StaffMember; page?: undefined } | { data: GatePass; page: 'reissue' };

function helperOf({ data, page }: HelperParams) {
  if (page !== 'reissue') return { ...data, staff_id: data.id };
  const names = { first_name: data.name, last_name: '', country_code_1: undefined };
  return { ...data, ...noDates, ...names, id: data.data_id, staff_id: data.data_id };
}

/** A new pass for a daily helper, or the reissue of one. */
export function UserGatePassStaffManage({ navigation, route: { params } }: ScreenProps<HelperParams>) {
  const theme = useTheme();
  const { image, ...helper } = helperOf(params);
  const form = useForm<HelperPassForm & { type: string }>({ ...helper, staff_image: image, type: 'Unit staff' });
  const save = useAction(GATEPASS_STAFF_SAVE_URL, {
    title: 'Gate Pass',
    done: () => (params.page === 'reissue' ? navigation.exitTo('GatePassList') : navigation.backTo('GatePassStaff')),
  });
  return (
    <FormPage title={title} busy={save.busy} onSave={() => save.run(form.values)}>
      <PictureField
        round
        title="Gate Pass Image"
        stored={passPicture({ image })}
        busy={save.busy}
        {...form.of('image')}
      />
      <View style={s.row}>
        <View style={s.fill}>
          <Text style={theme.main_title}>{fullName(helper)}</Text>
          <Text style={theme.cardLabel}>{phoneNumber(helper.contact, helper.country_code_1)}</Text>
        </View>
        <CallButton person={helper} />
      </View>
      <ValidityFields {...form} />
    </FormPage>
  );
}

function ValidityFields({ values, set }: { values: Validity; set: (change: Validity) => void }) {
  const today = useToday();
  return (
    <>
      <DateField
        label="Valid From"
        earliest={today}
        value={values.start_date}
        onChange={start_date => set({ start_date })}
      />
      <DateField
        label="Valid To"
        earliest={values.start_date || today}
        value={values.end_date}
        onChange={end_date => set({ end_date })}
      />
    </>
  );
}
