import { useState } from 'react';
import { STAFF_SMS_MESSAGE_SEND_URL } from '../../protocol/community/sms.ts';
import type { StaffMember } from '../../protocol/security/staff.ts';
import { Button } from '../common/blocks/press.tsx';
import { Page } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction } from '../common/requests/loading.ts';
import { SmsField } from '../common/society/sms-field.tsx';
import { useTheme } from '../common/theme/role.tsx';

export function AdminStaffMessage({ navigation, route }: ScreenProps<{ data: StaffMember }>) {
  const theme = useTheme();
  const [message, setMessage] = useState<string>();
  const send = useAction(STAFF_SMS_MESSAGE_SEND_URL, {
    title: 'Message',
    question: 'Are you sure?',
    done: () => navigation.exitTo('StaffUserList'),
  });
  return (
    <Page title="Message">
      <SmsField recipients={1} value={message} onChange={setMessage} />
      <Button
        text="Send"
        color={theme.credit_color}
        busy={send.busy}
        onPress={() => send.run({ ...route.params.data, total: 1, total_sms_count: 1, message })}
      />
    </Page>
  );
}
