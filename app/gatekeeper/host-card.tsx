import { Text, View } from 'react-native';
import type { VisitorHost } from '../../protocol/gatekeeper/entries.ts';
import { fullName, phoneNumber } from '../../protocol/values.ts';
import { Avatar, CallButton } from '../common/society/people.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';

/** A unit and who lives there, with a button to call them. */
export function HostCard({ host }: { host: Partial<VisitorHost> }) {
  const theme = useTheme();
  const number = phoneNumber(host.contact, host.country_code_1);
  return (
    <View style={[s.row, s.gapWide]}>
      <Avatar person={{ ...host, show_number: host.flat_number }} />
      <View style={s.fill}>
        <Text style={theme.main_title}>{host.flat_number}</Text>
        <Text style={theme.cardLabel}>{fullName(host) || 'No member registered'}</Text>
        {!!number && <Text style={theme.cardDescription}>{number}</Text>}
      </View>
      <CallButton person={host} />
    </View>
  );
}
