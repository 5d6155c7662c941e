import {
  DAILY_HELPER_DOWNLOAD_PDF_URL,
  DAILY_HELPER_USER_LIST_URL,
  type DailyHelper,
} from '../../protocol/security/staff.ts';
import { Menu } from '../common/blocks/details.tsx';
import { ListScreen, Row } from '../common/blocks/list.tsx';
import { DOWNLOAD_PDF, useAddress } from '../common/requests/downloads.ts';
import { useLoad } from '../common/requests/loading.ts';
import { Avatar, CallButton } from '../common/society/people.tsx';
import { Chips, StaffLines } from '../common/society/staff.tsx';
import { ink } from '../common/theme/colors.ts';

export function AdminDailyHelperUserList() {
  const load = useLoad(DAILY_HELPER_USER_LIST_URL, {});
  const address = useAddress(DAILY_HELPER_DOWNLOAD_PDF_URL);
  const download = { text: 'Download PDF', icon: 'file-pdf-o', onPress: () => DOWNLOAD_PDF(address(), 'Daily-Helper') };
  return (
    <ListScreen
      title="Daily Helper"
      load={load}
      right={!load.loading && <Menu actions={[download]} />}
      rows={load.response?.data?.users}
      message={load.response?.data?.message}
      row={(helper: DailyHelper) => (
        <Row left={<Avatar person={helper} />} beside={<CallButton person={helper} />}>
          <StaffLines person={helper} />
          <Chips names={helper.flat_number} color={ink.normal} />
        </Row>
      )}
    />
  );
}
