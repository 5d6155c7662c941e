import { StyleSheet, Text, View } from 'react-native';
import {
  BILL_IMAGE_URL,
  BILL_SAVE_URL,
  GENERATE_VARIABLE_BILL_URL,
  type MeterReading,
} from '../../protocol/billing/meters.ts';
import { invoiceStatus } from '../../protocol/collection/invoices.ts';
import type { Upload, Versioned } from '../../protocol/endpoint.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { assign_empty, blankIfZero, same } from '../../protocol/values.ts';
import { Captioned, Section } from '../common/blocks/cards.tsx';
import { FormPage, Heading, PictureField, TextField, useForm } from '../common/blocks/form.tsx';
import { Enlargeable, Picture } from '../common/blocks/picture.tsx';
import { Button } from '../common/blocks/press.tsx';
import { DrawerButton, Empty, Page } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { inform } from '../common/requests/alerts.ts';
import { useAction } from '../common/requests/loading.ts';
import { useRights } from '../common/requests/session.ts';
import { Icon } from '../common/theme/icon.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';
import { MeterFields } from './unit-line-form.tsx';

function Photo({ image, isLarge }: { image?: string; isLarge?: boolean }) {
  const theme = useTheme();
  const uri = assign_empty(image) && BILL_IMAGE_URL + image;
  const fallback = <Icon family="Feather" name="image" style={theme.field_icon} />;
  return (
    <Enlargeable uri={uri} label="Photo of the meter" style={!isLarge && styles.thumbnail}>
      <Picture uri={uri} fallback={fallback} style={isLarge ? styles.photo : styles.thumbnail} />
    </Enlargeable>
  );
}

/** `data` is the unit's invoice or, on the way from the older grid, the generated bill with the unit's id. */
type ReadingProps = ScreenProps<{
  obj?: MeterReading;
  data?: Versioned & { id: number; generate_bill_id?: number; balancesheet_id?: number; unit_id?: number };
}>;

const title = 'Generate Bill';

export function AdminGenerateVariableBill(props: ReadingProps) {
  const { obj, data } = props.route.params;
  const { isDenied } = useRights();
  if (obj?.id) return <ReadingForm {...props} />;
  const { id, balancesheet_id = 0, unit_id } = data ?? {};
  return (
    <Page title={title}>
      <Empty text="This unit has no invoice in this bill.">
        {!!id && !!unit_id && !isDenied(adminMay.generateBill) && (
          <Button
            text="Create New Bill"
            onPress={() =>
              props.navigation.replace('GenerateBillUnitNew', {
                data: { id },
                balancesheet_id,
                unit_details: { id: unit_id },
              })
            }
          />
        )}
      </Empty>
    </Page>
  );
}

function ReadingForm({ navigation, route }: ReadingProps) {
  const { obj = {}, data } = route.params;
  const theme = useTheme();
  const stored = blankIfZero(obj.previous_reading);
  const form = useForm<MeterReading & { water_image?: Upload }>({
    is_demanged: 0,
    version: data?.version,
    ...obj,
    previous_reading: stored,
    unit: blankIfZero(obj.unit),
    flat_number: obj.show_number,
  });
  const save = useAction(GENERATE_VARIABLE_BILL_URL, {
    title,
    question: 'Are you sure to generate new bill?',
    // The older invoice views don't reload, so their grid takes over.
    done: () => navigation.backTo(data?.generate_bill_id ? 'InvoiceAllItem' : 'BillsOverdue'),
  });
  const isMetered = same(obj.type, priceType.metered);
  return (
    <FormPage title={title} saveText={title} busy={save.busy} onSave={() => save.run(form.values)}>
      <Heading text={`Flat Number : ${assign_empty(obj.show_number)}`} />
      {isMetered ? (
        <MeterFields form={form} stored={stored} current={form.of('unit')} />
      ) : (
        <View style={theme.textInputWrap}>
          <TextField label="Base Amount" kind="amount" {...form.of('amount')} />
          <Text style={[theme.caption, { color: theme.debit_color }]}>Penalty and tax amount is not included.</Text>
        </View>
      )}
      <TextField label="Notes" kind="lines" {...form.of('member_notes')} />
      {same(obj.status_id, invoiceStatus.readingAdded) && (
        <View style={s.gap}>
          <Text style={theme.caption}>User have added current reading. Please update previous reading.</Text>
          <Photo image={obj.image} />
        </View>
      )}
      {isMetered && (
        <PictureField title="Choose Image" cameraTitle="Bill" busy={save.busy} {...form.of('water_image')} />
      )}
    </FormPage>
  );
}

export function AdminBillView({ navigation, route }: ScreenProps<{ data?: MeterReading }>) {
  const { image, previous_reading, unit } = route.params.data ?? {};
  return (
    <Page title="View Bill" background="shaded" onBack={() => navigation.backTo('BillTypePaid')}>
      <Section>
        <Photo isLarge image={image} />
        <View style={s.between}>
          <Captioned label="Previous Reading" value={assign_empty(previous_reading)} />
          <Captioned atEnd label="Current Reading" value={assign_empty(unit)} />
        </View>
      </Section>
    </Page>
  );
}

export function AdminBillManage() {
  const form = useForm<{ unit: string; image?: Upload }>({ unit: '' });
  const save = useAction(BILL_SAVE_URL, { title: 'Bill' });
  return (
    <FormPage
      title="Bill"
      left={<DrawerButton />}
      busy={save.busy}
      onSave={() => (form.values.image ? save.run(form.values) : inform('Bill', 'Please choose image'))}
    >
      <TextField label="Units" kind="amount" {...form.of('unit')} />
      <PictureField title="Choose Image" cameraTitle="Bill" unshrunk busy={save.busy} {...form.of('image')} />
    </FormPage>
  );
}

const styles = StyleSheet.create({
  photo: { height: 260, borderRadius: 8 },
  thumbnail: { width: 100, height: 100, borderRadius: 8 },
});
