import { useState } from 'react';
import { Text, View } from 'react-native';
import { smsLength, smsParts, STAFF_SMS_MESSAGE_SEND_URL } from '../../protocol/community/sms.ts';
import type { StaffMember } from '../../protocol/security/staff.ts';
import { TextField } from '../common/form.tsx';
import { useAction } from '../common/loading.ts';
import type { ScreenProps } from '../common/navigation.tsx';
import { Button } from '../common/press.tsx';
import { useTheme } from '../common/role.tsx';
import { Page } from '../common/screen.tsx';

export function AdminStaffMessage({ navigation, route }: ScreenProps<{ data: StaffMember }>) {
  const theme = useTheme();
  const [message, setMessage] = useState<string>();
  const send = useAction(STAFF_SMS_MESSAGE_SEND_URL, {
    title: 'Message',
    question: 'Are you sure?',
    done: () => navigation.exitTo('StaffUserList'),
  });
  const parts = message === undefined ? 1 : smsParts(message);
  return (
    <Page title="Message">
      <TextField label="Message" kind="lines" value={message} onChange={setMessage} />
      <View style={{ alignItems: 'flex-end' }}>
        <Text style={theme.caption}>Total Credit will be Used: {parts}</Text>
        <Text style={theme.caption}>{`${message?.length ?? 0}/${smsLength}/${parts}`}</Text>
      </View>
      <Button
        text="Send"
        color={theme.credit_color}
        busy={send.busy}
        onPress={() => send.run({ ...route.params.data, total: 1, total_sms_count: 1, message })}
      />
    </Page>
  );
}
