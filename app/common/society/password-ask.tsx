import { useState } from 'react';
import { View } from 'react-native';
import { BALANCE_SHEET_DELETE_URL } from '../../../protocol/accounting/books.ts';
import { GENERATED_BILLS_DELETE_URL } from '../../../protocol/billing/generated-bills.ts';
import { uncheckedRoute, type RouteName } from '../../../protocol/routes.ts';
import { WING_SETUP_AGAIN } from '../../../protocol/society/wings.ts';
import { TextField } from '../blocks/form.tsx';
import { Button } from '../blocks/press.tsx';
import { Empty, Page } from '../blocks/screen.tsx';
import type { ScreenProps } from '../navigation/navigation.tsx';
import { useAction } from '../requests/loading.ts';
import { urlOf } from '../requests/requests.ts';
import { useTheme } from '../theme/role.tsx';

/** The actions that need the password. It is sent to these endpoints only, whatever the route's parameters say. */
const actions = {
  manage_wing_reset: WING_SETUP_AGAIN,
  GeneratedBills: GENERATED_BILLS_DELETE_URL,
  GroupGeneratedBills: GENERATED_BILLS_DELETE_URL,
  BalanceSheet: BALANCE_SHEET_DELETE_URL,
};

/** The record that the action is about, and the list to which it leads back. */
export type PasswordAskRequest = { id: number; type: keyof typeof actions; navigate: RouteName };

/** Asks for the password again before an action that can't be undone. */
export function AdminPasswordAsk({ navigation, route }: ScreenProps<{ data: PasswordAskRequest }>) {
  const theme = useTheme();
  const { data } = route.params;
  const [password, setPassword] = useState<string>();
  const endpoint = data && Object.hasOwn(actions, data.type) && actions[data.type];
  const action = useAction(endpoint as typeof WING_SETUP_AGAIN, {
    title: 'Password',
    done: ({ redirect_to }) => {
      // If the list is not open yet, this screen would stay beneath it with the password typed in.
      navigation.goBack();
      if (redirect_to) navigation.navigate(uncheckedRoute(redirect_to));
      navigation.navigate(uncheckedRoute(data.navigate));
    },
  });
  if (!endpoint)
    return (
      <Page title="Password">
        <Empty text="There is nothing to confirm." />
      </Page>
    );
  const request = {
    ...data,
    url: urlOf(endpoint, 'admin'),
    ...(data.type === 'manage_wing_reset' && { floor_info: [] }),
  };
  const submit = () => action.run({ ...request, password });
  return (
    <Page title="Password" background="soft" simple>
      <View style={theme.get_started_box}>
        <TextField label="Password" kind="password" value={password} onChange={setPassword} onSubmit={submit} />
        <Button text="Submit" busy={action.busy} onPress={submit} />
      </View>
    </Page>
  );
}
