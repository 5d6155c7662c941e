import { BILL_SETTINGS_SAVE_URL, BILL_SETTINGS_URL, type BillSettingsRecord } from '../../protocol/billing/settings.ts';
import { FormPage, TextField, useForm } from '../common/blocks/form.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import type { ScreenProps } from '../common/navigation/navigation.tsx';

export function BillSettings({ navigation, route }: ScreenProps) {
  const title = 'Settings';
  const load = useLoad(BILL_SETTINGS_URL, {});
  const form = useForm<BillSettingsRecord>({});
  const record = { ...load.response?.data, ...form.values };
  const save = useAction(BILL_SETTINGS_SAVE_URL, { title, done: navigation.goBack });
  return (
    <FormPage title={title} load={load} busy={save.busy} onSave={() => save.run(record)}>
      <TextField
        label="Bill Instruction"
        kind="lines"
        note={route.name === 'BillSettings' ? 'This text visible at Bill Instruction download PDF.' : undefined}
        {...form.of('bill_instruction')}
        value={record.bill_instruction}
      />
    </FormPage>
  );
}
