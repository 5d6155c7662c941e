import { Text, View } from 'react-native';
import {
  SMS_MESSAGE_REQUIRED_INFO_URL,
  SMS_MESSAGE_SEND_URL,
  SMS_SETTINGS_GET_URL,
  SMS_SETTINGS_SAVE_URL,
  SMS_SUMMERY_URL,
  type SmsSwitches,
} from '../../protocol/community/sms.ts';
import { format_date } from '../../protocol/dates.ts';
import { assign_empty, same, toNumber } from '../../protocol/values.ts';
import { CheckBox } from '../common/blocks/check-box.tsx';
import { Picker } from '../common/blocks/choices.tsx';
import { FormPage, useForm } from '../common/blocks/form.tsx';
import { ListScreen, Row } from '../common/blocks/list.tsx';
import { Button } from '../common/blocks/press.tsx';
import { Page } from '../common/blocks/screen.tsx';
import { entry, Tiles } from '../common/blocks/tiles.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad, useMarksRead } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { parse, useRights } from '../common/requests/session.ts';
import { SmsField } from '../common/society/sms-field.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';

export function AdminSMS() {
  const theme = useTheme();
  const load = useLoad(SMS_SUMMERY_URL, {});
  useMarksRead(load);
  const summary = entry('Summary', 'SMSSummary', 'book-open');
  // The settings hold for all wings.
  const menu = useRights().pwid === '0' ? [entry('Settings', 'SMSSettings', 'settings'), summary] : [summary];
  return (
    <Page title="SMS" background="soft" load={load}>
      <View style={[theme.shadow_container, s.pad, s.center]}>
        <Text style={theme.main_title}>{`Total Credits : ${assign_empty(load.response?.data?.remaining_credit)}`}</Text>
      </View>
      <Tiles items={menu} columns={2} />
    </Page>
  );
}

export function AdminSMSSettings({ navigation }: ScreenProps) {
  const theme = useTheme();
  const title = 'SMS Settings';
  const load = useLoad(SMS_SETTINGS_GET_URL, {});
  const form = useForm<{ flipped: SmsSwitches; type?: number }>({ flipped: {} });
  const save = useAction(SMS_SETTINGS_SAVE_URL, { title, done: () => navigation.exitTo('ManageSMS') });
  const { module, module_settings, name = '', version } = load.response?.data ?? {};
  const { flipped, type } = form.values;
  const modules = listOf(module);
  const allOff = Object.fromEntries(modules.map(({ id }) => [`md${id}`, 0]));
  const permission = { ...allOff, ...parse<SmsSwitches>(module_settings), ...flipped };
  return (
    <FormPage title={title} load={load} busy={save.busy} onSave={() => save.run({ name, type, permission, version })}>
      <Text style={theme.paragraph}>Members get an SMS about what is ticked here. Each takes one credit.</Text>
      <View>
        {modules.map(({ id, name }) => {
          const isOn = same(permission[`md${id}`], 1);
          const flip = () => form.set({ type: id, flipped: { ...flipped, [`md${id}`]: isOn ? 0 : 1 } });
          return <CheckBox key={id} text={name} checked={isOn} onPress={flip} />;
        })}
      </View>
    </FormPage>
  );
}

export function AdminSMSMessage({ navigation }: ScreenProps) {
  const theme = useTheme();
  const load = useLoad(SMS_MESSAGE_REQUIRED_INFO_URL, { wing_id: 0, text: '' });
  useMarksRead(load);
  const form = useForm<{ wing_id: number; message?: string }>({ wing_id: 0 });
  const send = useAction(SMS_MESSAGE_SEND_URL, {
    title: 'Message',
    question: 'Are you sure?',
    done: () => navigation.exitTo('ManageSMS'),
  });
  const { wing_id, message } = form.values;
  const wings = listOf(load.response?.wings);
  const wing = wings.find(({ id }) => same(id, wing_id)) ?? wings.at(0);
  const total = toNumber(wing?.total);
  return (
    <Page title="Message" isForm load={load}>
      <Picker label="Wing" options={wings} {...form.of('wing_id')} value={wing?.id} />
      <SmsField recipients={total} {...form.of('message')} />
      <Button
        text="Send"
        color={theme.credit_color}
        busy={send.busy}
        onPress={() => send.run({ wing_id, text: '', total, message })}
      />
    </Page>
  );
}

export function AdminSMSSummary() {
  const theme = useTheme();
  const load = useLoad(SMS_SUMMERY_URL, { lists: true });
  return (
    <ListScreen
      title="SMS Summary"
      load={load}
      rows={listOf(load.response?.data?.data)}
      message="No Summary."
      row={({ name, created_at, notes, count }) => (
        <Row>
          <View style={[s.row, s.gap]}>
            <Text numberOfLines={1} style={[theme.cardTitle, s.fill]}>
              {name}
            </Text>
            <Text style={[theme.caption, { color: theme.primary }]}>{format_date(created_at)}</Text>
          </View>
          <Text numberOfLines={2} style={theme.cardLabel}>
            {assign_empty(notes)}
          </Text>
          <Text style={[theme.cardLabel, { color: theme.debit_color }]}>SMS Count: {toNumber(count)}</Text>
        </Row>
      )}
    />
  );
}
