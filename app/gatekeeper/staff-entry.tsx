import { Text, View } from 'react-native';
import { STAFF_USER_LIST_URL } from '../../protocol/security/staff.ts';
import { assign_empty } from '../../protocol/values.ts';
import { ListScreen, Row, Tag } from '../common/list.tsx';
import { useLoad } from '../common/loading.ts';
import type { ScreenProps } from '../common/navigation.tsx';
import { Avatar, fullName } from '../common/people.tsx';
import { listOf } from '../common/responses.ts';
import { useTheme } from '../common/role.tsx';
import { s, space } from '../common/theme.ts';

/** The society's staff, to record one's arrival. */
export function GatekeeperStaff({ navigation }: ScreenProps) {
  const theme = useTheme();
  const load = useLoad(STAFF_USER_LIST_URL, {});
  const { users, message } = load.response?.data ?? {};
  return (
    <ListScreen
      title="Society Staff"
      load={load}
      rows={listOf(users).map(member => ({ ...member, box_bg_color: theme.primary }))}
      message={message}
      row={member => (
        <Row
          left={<Avatar person={member} />}
          onPress={() => navigation.navigate('VisitorManage', { data: member, page: 'staff' })}
        >
          <Text style={theme.cardTitle}>{fullName(member)}</Text>
          <Text style={theme.cardDescription}>{member.contact}</Text>
          <View style={[s.wrap, { gap: space.tiny }]}>
            {assign_empty(member.designation_name)
              .split(',')
              .filter(Boolean)
              .map(service => (
                <Tag key={service} text={service} color={theme.primary} />
              ))}
          </View>
        </Row>
      )}
    />
  );
}
