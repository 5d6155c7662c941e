import { Text } from 'react-native';
import {
  PROPERTY_DELETE_URL,
  PROPERTY_LIST_URL,
  PROPERTY_SAVE_URL,
  type SocietyResource,
} from '../../protocol/facilities/resources.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { amountText, check_not_empty } from '../../protocol/values.ts';
import { DetailsPage, Facts, RecordName } from '../common/blocks/details.tsx';
import { FootButton, FormPage, TextField, useForm } from '../common/blocks/form.tsx';
import { ListScreen, Row } from '../common/blocks/list.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad, useRow } from '../common/requests/loading.ts';
import { useCommitteeMay } from '../common/requests/session.ts';
import { deleteQuestion, EditMenu } from '../common/society/edit-menu.tsx';
import { useRole, useTheme } from '../common/theme/role.tsx';

export function PropertyList({ navigation }: ScreenProps) {
  const theme = useTheme();
  const may = useCommitteeMay();
  const resources = useLoad(PROPERTY_LIST_URL, {});
  return (
    <ListScreen
      title="Resources"
      load={resources}
      onAdd={may(adminMay.addResource) ? () => navigation.navigate('PropertyManage', { data: {} }) : undefined}
      row={resource => (
        <Row onPress={() => navigation.navigate('PropertyView', { data: resource })}>
          <Text numberOfLines={1} style={theme.cardTitle}>
            {resource.name}
          </Text>
          {check_not_empty(resource.desc) && (
            <Text numberOfLines={2} style={theme.cardLabel}>
              {resource.desc}
            </Text>
          )}
        </Row>
      )}
    />
  );
}

export function PropertyView({ navigation, route }: ScreenProps<{ data: SocietyResource }>) {
  const theme = useTheme();
  const data = useRow(route.params.data, PROPERTY_LIST_URL, {});
  const role = useRole();
  const may = useCommitteeMay();
  const remove = useAction(PROPERTY_DELETE_URL, {
    title: 'Resource Details',
    question: deleteQuestion,
    done: () => navigation.exitTo('PropertyList'),
  });
  return (
    <DetailsPage
      title="Resource Details"
      right={
        <EditMenu
          edit={[adminMay.editResource, () => navigation.navigate('PropertyManage', { data })]}
          remove={[adminMay.deleteResource, () => remove.run({ id: data.id })]}
        />
      }
      footer={
        (role === 'user' || may(adminMay.bookResource)) && (
          <FootButton
            text="Book Now"
            color={theme.paid_color}
            onPress={() => navigation.navigate('PropertyBookingManage', { data })}
          />
        )
      }
    >
      <RecordName name={data.name} />
      <Facts
        facts={[
          { icon: 'tag', label: 'Amount', value: `₹ ${amountText(data.amount)}` },
          { icon: 'file-text', label: 'Description', value: data.notes },
        ]}
      />
    </DetailsPage>
  );
}

/** Other servers keep a resource as a kind of bill, and expect these with a new one. */
const presets = { type: 1, tax: '0.00', number_of_due_days: '15', penalty_type_id: 1, penalty: '0.00' };

export function PropertyManage({ navigation, route }: ScreenProps<{ data?: Partial<SocietyResource> }>) {
  const { data } = route.params;
  const form = useForm<Partial<SocietyResource>>(data?.id ? { ...data, amount: amountText(data.amount) } : {});
  const save = useAction(PROPERTY_SAVE_URL, { title: 'Resource', done: () => navigation.exitTo('PropertyList') });
  return (
    <FormPage
      title={data?.id ? 'Edit Resource' : 'Add Resource'}
      busy={save.busy}
      onSave={() => save.run({ ...(!data?.id && presets), ...form.values })}
    >
      <TextField label="Name" {...form.of('name')} />
      <TextField label="Note" kind="lines" {...form.of('notes')} />
      <TextField
        label="Amount"
        kind="amount"
        note="For one booking, however many days it has."
        {...form.of('amount')}
      />
    </FormPage>
  );
}
