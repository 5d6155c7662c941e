import { useEffect } from 'react';
import { StyleSheet, Text } from 'react-native';
import { HELP_VIDEO_TUTORIAL, MANUAL_URL } from '../../protocol/account/help.ts';
import { video_site_url } from '../../protocol/settings.ts';
import { ListScreen } from '../common/blocks/list.tsx';
import { Picture } from '../common/blocks/picture.tsx';
import { Press } from '../common/blocks/press.tsx';
import { Page } from '../common/blocks/screen.tsx';
import { entry, Tiles, type MenuItem } from '../common/blocks/tiles.tsx';
import { useLoad } from '../common/requests/loading.ts';
import { ink } from '../common/theme/colors.ts';
import { Icon } from '../common/theme/icon.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { logEvent } from '../platform/events.ts';
import { openLink } from '../platform/phone.ts';

const HelpMenuItems: MenuItem[] = [
  entry('Contact us', 'ContactUS', 'phone'),
  entry('Video Tutorial', 'Help', 'social-youtube'),
  { ...entry('Manual', 'HelpMenu', 'book-open'), onPress: () => openLink(MANUAL_URL) },
];

export const AdminHelpMenu = () => (
  <Page title="Help Desk" background="soft">
    <Tiles items={HelpMenuItems} columns={2} />
  </Page>
);

export function AdminHelp() {
  const theme = useTheme();
  useEffect(() => logEvent('Tutorial Screen Admin'), []);
  const videos = useLoad(HELP_VIDEO_TUTORIAL, {});
  return (
    <ListScreen
      title="Video Tutorial"
      background="shaded"
      load={videos}
      // Without a video site none of them could be played.
      rows={video_site_url ? videos.response?.data : []}
      message="There are no videos yet."
      keyOf={video => video.video_id}
      row={({ name, image, video_id }) => (
        <Press
          role="link"
          onPress={() => openLink(`${video_site_url}/watch?v=${encodeURIComponent(video_id)}`)}
          style={[s.card, s.inList, styles.card]}
        >
          <Text style={[theme.cardTitle, styles.name]}>{name}</Text>
          <Picture
            uri={image}
            fallback={<Icon family="Feather" name="play-circle" style={styles.play} />}
            style={styles.picture}
          />
        </Press>
      )}
    />
  );
}

const styles = StyleSheet.create({
  card: { overflow: 'hidden' },
  name: { padding: space.large },
  play: { fontSize: 64, color: ink.muted },
  picture: { height: 300 },
});
