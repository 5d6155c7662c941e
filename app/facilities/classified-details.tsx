import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { format_date } from '../../protocol/dates.ts';
import {
  CLASSIFIED_DELETE_URL,
  CLASSIFIED_DETAIL_URL,
  CLASSIFIED_IMAGE_URL,
  type ClassifiedOptions,
  type ClassifiedPost,
} from '../../protocol/facilities/classifieds.ts';
import { check_not_empty, fileAt } from '../../protocol/values.ts';
import { deleteEntry, editEntry, Facts, Menu, RecordName } from '../common/blocks/details.tsx';
import { FootButton } from '../common/blocks/form.tsx';
import { Tag } from '../common/blocks/list.tsx';
import { Amount, type Money } from '../common/blocks/money.tsx';
import { usePager } from '../common/blocks/pager.ts';
import { Picture } from '../common/blocks/picture.tsx';
import { IconButton, Loading, Paused } from '../common/blocks/press.tsx';
import { Frame, Scroll } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { deleteQuestion } from '../common/society/edit-menu.tsx';
import { ink } from '../common/theme/colors.ts';
import { Icon } from '../common/theme/icon.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';

/** A post with its photos. When they can't be loaded, the list's row stands in. */
function usePost(row: ClassifiedPost) {
  const load = useLoad(CLASSIFIED_DETAIL_URL, row);
  const isReady = Boolean(load.response || load.failure);
  return { load, isReady, post: load.response?.data ?? row, media: listOf(load.response?.media) };
}

type PostPageProps = ReturnType<typeof usePost> & { title: string; right?: ReactNode; footer?: ReactNode };

function PostPage({ isReady, post, media, ...frame }: PostPageProps) {
  const theme = useTheme();
  const files = media.length ? media.map(({ file }) => file) : [post.image];
  if (!isReady)
    return (
      <Frame title={frame.title} background="shaded">
        <Loading />
      </Frame>
    );
  return (
    <Frame {...frame} background="shaded">
      <Scroll load={frame.load}>
        <Carousel key={files.join()} files={files} price={post.price} />
        <RecordName name={post.name} />
        <View style={[s.wrap, s.gap]}>
          <Tag text={post.cat_name} />
          <Tag text={post.type_name} color={post.color} />
        </View>
        {check_not_empty(post.desc) && <Text style={theme.paragraph}>{post.desc}</Text>}
        <Facts
          facts={[
            { icon: 'map-marker', label: 'Address', value: post.address },
            { icon: 'tag', label: 'Negotiable', value: post.negotiable },
            { icon: 'calendar', label: 'Posted Date', value: format_date(post.created_at) },
            { icon: 'user', label: 'Posted By', value: post.person_name },
          ]}
        />
      </Scroll>
    </Frame>
  );
}

/** One photo at a time, turned by swiping or by the arrows below it. The price lies on it. */
function Carousel({ files, price }: { files: string[]; price: Money }) {
  const theme = useTheme();
  const { props, size, shown, turnTo } = usePager();
  const turn = (step: number) => turnTo((shown + step + files.length) % files.length);
  return (
    <View style={styles.band}>
      <View>
        <ScrollView {...props}>
          {files.map(file => (
            <Picture
              key={file}
              uri={fileAt(CLASSIFIED_IMAGE_URL, file)}
              fallback={<Icon family="Feather" name="image" style={theme.icon} />}
              style={{ width: size.width, height: 250, backgroundColor: theme.primary }}
            />
          ))}
        </ScrollView>
        <View style={styles.price}>
          <Amount value={price} style={styles.figure} />
        </View>
      </View>
      {files.length > 1 && (
        <View style={s.between}>
          <IconButton icon="chevron-left" label="Previous photo" color={ink.normal} onPress={() => turn(-1)} />
          <Text role="status" style={theme.caption}>
            {`Photo ${shown + 1} of ${files.length}`}
          </Text>
          <IconButton icon="chevron-right" label="Next photo" color={ink.normal} onPress={() => turn(1)} />
        </View>
      )}
    </View>
  );
}

export function ClassifiedDetail({ navigation, route }: ScreenProps<{ data: ClassifiedPost }>) {
  const details = usePost(route.params.data);
  const onPress = () => navigation.navigate('ClassifiedInterestedManage', { data: details.post });
  return <PostPage title="" {...details} footer={<FootButton text="I'm Interested" onPress={onPress} />} />;
}

export function MyClassifiedDetail({ navigation, route }: ScreenProps<{ data: ClassifiedPost } & ClassifiedOptions>) {
  const title = 'Classified Detail';
  const { data, categories, types } = route.params;
  const details = usePost(data);
  const { load, post, media } = details;
  const remove = useAction(CLASSIFIED_DELETE_URL, {
    title,
    question: deleteQuestion,
    done: () => navigation.exitTo('ClassifiedList'),
  });
  const edit = () => navigation.navigate('MyClassifiedManage', { data: post, categories, types, images: media });
  const menu = (
    <Paused when={load.outdated}>
      <Menu actions={[load.response && editEntry(edit), deleteEntry(() => remove.run(post))]} />
    </Paused>
  );
  return <PostPage title={title} {...details} right={menu} />;
}

const styles = StyleSheet.create({
  band: { marginTop: -space.large, marginHorizontal: -space.large, marginBottom: -space.small },
  price: {
    position: 'absolute',
    right: 0,
    bottom: 0,
    paddingVertical: space.small,
    paddingHorizontal: space.large,
    backgroundColor: 'rgba(255, 255, 255, 0.6)',
    pointerEvents: 'none',
  },
  figure: { fontSize: 20 },
});
