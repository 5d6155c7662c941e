import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { DEFAULT_IMAGE_URL } from '../../protocol/pictures.ts';
import { APP_PICTURE_URL } from '../../protocol/society/societies.ts';
import { WORKER_SERVICE_LIST_URL, type WorkerEngagement } from '../../protocol/staffapps/jobs.ts';
import { check_not_empty, fileAt } from '../../protocol/values.ts';
import { ListScreen, Row } from '../common/blocks/list.tsx';
import { Picture } from '../common/blocks/picture.tsx';
import { DrawerButton } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useLoad } from '../common/requests/loading.ts';
import { Bell } from '../common/society/menus.tsx';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';

/** A worker's job opens its dashboard. A vendor has one dashboard for the whole society, so their rows open nothing. */
export function MyJobs({ navigation: { navigate } }: ScreenProps) {
  const theme = useTheme();
  const opensJobs = useRole() === 'worker';
  const load = useLoad(WORKER_SERVICE_LIST_URL, {});
  const { response } = load;
  // The bell stays clear from its tap until the next response.
  const [seen, setSeen] = useState<typeof response>();
  const openNotifications = () => {
    setSeen(response);
    navigate('Notification');
  };
  const row = (job: WorkerEngagement) => {
    if (!job.id) return <View style={s.touch} />;
    const picture = fileAt(APP_PICTURE_URL, job.image);
    return (
      <Row
        left={<Picture uri={picture} fallback={`${DEFAULT_IMAGE_URL}apartment.png`} style={styles.picture} />}
        onPress={opensJobs ? () => navigate('Dashboard', { data: job }) : undefined}
      >
        {check_not_empty(job.show_number) && <Text style={theme.cardDescription}>{job.show_number}</Text>}
        <Text style={theme.cardTitle}>{job.name}</Text>
      </Row>
    );
  };
  // The vendor comes from their dashboard and needs the back button, so their menu button moves to the right.
  const menu = <DrawerButton />;
  return (
    <ListScreen
      title="My Jobs"
      onTitle={() => navigate('SocietyAll')}
      left={opensJobs ? menu : undefined}
      right={
        <>
          <Bell count={seen === response ? 0 : (response?.unread_count ?? 0)} onPress={openNotifications} />
          {!opensJobs && menu}
        </>
      }
      load={load}
      rows={response?.services}
      row={row}
    />
  );
}

const styles = StyleSheet.create({ picture: { width: 56, height: 56, borderRadius: 28 } });
