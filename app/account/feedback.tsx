import { Text } from 'react-native';
import { FEEDBACK_SAVE_URL, type Feedback } from '../../protocol/account/help.ts';
import { FormPage, TextField, useForm } from '../common/blocks/form.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction } from '../common/requests/loading.ts';
import { useTheme } from '../common/theme/role.tsx';

type Props = {
  title: string;
  note: string;
  endpoint: typeof FEEDBACK_SAVE_URL;
  onSent?: () => void;
  onBack?: () => void;
};

function FeedbackForm({ title, note, endpoint, onSent, onBack }: Props) {
  const theme = useTheme();
  const { values, set, of } = useForm<Feedback>({});
  const { run, busy } = useAction(endpoint, {
    title,
    done() {
      set({ name: '', desc: '' });
      onSent?.();
    },
  });
  return (
    <FormPage title={title} onBack={onBack} busy={busy} onSave={() => run(values)}>
      <Text style={theme.description}>{note}</Text>
      <TextField label="Subject" {...of('name')} />
      <TextField label="Message" kind="lines" {...of('desc')} />
    </FormPage>
  );
}

export const AdminFeedbackManage = ({ navigation }: ScreenProps) => (
  <FeedbackForm
    title="Suggestion"
    note="Fill out below form to give your suggestions or any new feature request."
    endpoint={FEEDBACK_SAVE_URL}
    onSent={() => navigation.exitTo('SocietyAll')}
  />
);

export const UserFeedbackManage = ({ navigation }: ScreenProps) => (
  <FeedbackForm
    title="Feedback"
    note="Fill out below form to give suggestions or any new feature request."
    endpoint={{ ...FEEDBACK_SAVE_URL, by: 'membership' }}
    onBack={() => navigation.exitTo('ContactUS')}
  />
);
