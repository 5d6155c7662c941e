import { BILL_SETTINGS_SAVE_URL, BILL_SETTINGS_URL } from '../../protocol/billing/settings.ts';
import { FormPage, TextField, useLoadedForm } from '../common/blocks/form.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';

export function BillSettings({ navigation, route }: ScreenProps) {
  const title = 'Settings';
  const load = useLoad(BILL_SETTINGS_URL, {});
  const form = useLoadedForm(load.response?.data ?? {});
  const save = useAction(BILL_SETTINGS_SAVE_URL, { title, done: navigation.goBack });
  return (
    <FormPage title={title} load={load} busy={save.busy} onSave={() => save.run(form.values)}>
      <TextField
        label="Bill Instruction"
        kind="lines"
        note={route.name === 'BillSettings' ? 'This text visible at Bill Instruction download PDF.' : undefined}
        {...form.of('bill_instruction')}
      />
    </FormPage>
  );
}
