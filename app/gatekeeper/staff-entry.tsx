import { STAFF_USER_LIST_URL } from '../../protocol/security/staff.ts';
import { ListScreen, Row } from '../common/blocks/list.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { Avatar } from '../common/society/people.tsx';
import { StaffLines } from '../common/society/staff.tsx';
import { useTheme } from '../common/theme/role.tsx';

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
          <StaffLines person={member} />
        </Row>
      )}
    />
  );
}
