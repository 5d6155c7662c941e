import { useState, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import {
  CLASSIFIED_IMAGE_URL,
  CLASSIFIED_INTERESTED_LIST_URL,
  CLASSIFIED_INTERESTED_SAVE_URL,
  CLASSIFIED_LIST_URL,
  MY_CLASSIFIED_LIST_URL,
  postStatus,
  type ClassifiedInterest,
  type ClassifiedOptions,
  type ClassifiedPost,
} from '../../protocol/facilities/classifieds.ts';
import { check_not_empty, fileAt, same } from '../../protocol/values.ts';
import { DetailsPage, Facts } from '../common/blocks/details.tsx';
import { FormPage, TextField, useForm } from '../common/blocks/form.tsx';
import { ListScreen, Row, Tag } from '../common/blocks/list.tsx';
import { Amount } from '../common/blocks/money.tsx';
import { Picture } from '../common/blocks/picture.tsx';
import { Press } from '../common/blocks/press.tsx';
import { SearchBox, useSearch } from '../common/blocks/search-box.tsx';
import { Tabs } from '../common/blocks/tabs.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { Icon } from '../common/theme/icon.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { call } from '../platform/phone.ts';
import { CallRow } from './call-row.tsx';

const title = 'Classifieds';
const searchDelay = 500;

const optionsOf = ({ categories, types }: ClassifiedOptions = {}) => ({ categories, types });

/** `children` stand below the price, beside the part of the row that opens the post. */
function PostRow({ post, onPress, children }: { post: ClassifiedPost; onPress: () => void; children: ReactNode }) {
  const theme = useTheme();
  const cover = fileAt(CLASSIFIED_IMAGE_URL, post.image);
  const noCover = <Icon family="Feather" name="image" style={theme.field_icon} />;
  return (
    <Row
      onPress={onPress}
      left={<Picture uri={cover} fallback={noCover} style={styles.cover} />}
      beside={
        <View style={styles.side}>
          <Amount value={post.price} />
          {children}
        </View>
      }
    >
      <Text numberOfLines={2} style={theme.cardTitle}>
        {post.name}
      </Text>
      {check_not_empty(post.city_name) && <Text style={theme.cardLabel}>{post.city_name}</Text>}
      <Text style={[theme.caption, styles.category, { borderColor: post.color }]}>{post.cat_name}</Text>
    </Row>
  );
}

function useOwnPosts() {
  const { navigate } = useNavigation();
  const theme = useTheme();
  const load = useLoad(MY_CLASSIFIED_LIST_URL, {});
  const options = optionsOf(load.response);
  const row = (data: ClassifiedPost) => (
    <PostRow post={data} onPress={() => navigate('MyClassifiedDetail', { data, ...options })}>
      {same(data.status, postStatus.pending) ? (
        <Tag text="Pending" color={theme.primary} />
      ) : (
        <Press onPress={() => navigate('MyClassifiedInterestedList', { data })} style={[s.center, styles.interested]}>
          <Text style={theme.cardLabel}>I'm Interested</Text>
        </Press>
      )}
    </PostRow>
  );
  return { load, row, onAdd: load.response && (() => navigate('MyClassifiedManage', { data: {}, ...options })) };
}

export function ClassifiedList({ navigation }: ScreenProps) {
  const [tab, setTab] = useState<'List' | 'My List'>('List');
  const { search = '', box } = useSearch(searchDelay);
  const load = useLoad(CLASSIFIED_LIST_URL, { search });
  const own = useOwnPosts();
  const row = (data: ClassifiedPost) => (
    <PostRow post={data} onPress={() => navigation.navigate('ClassifiedDetail', { data })}>
      <Tag text={data.type_name} color={data.color} />
    </PostRow>
  );
  const above = (
    <>
      <Tabs names={['List', 'My List']} chosen={tab} onChoose={setTab} />
      {tab === 'List' && <SearchBox placeholder="Search" {...box} />}
    </>
  );
  return <ListScreen title={title} above={above} {...(tab === 'List' ? { load, row } : own)} />;
}

export function MyClassifiedList() {
  return <ListScreen title={title} {...useOwnPosts()} />;
}

export function ClassifiedInterestedManage({ navigation, route }: ScreenProps<{ data: ClassifiedPost }>) {
  const form = useForm<Partial<ClassifiedInterest>>({ name: '' });
  const save = useAction(CLASSIFIED_INTERESTED_SAVE_URL, {
    title: 'Interested',
    done: () => navigation.exitTo('ClassifiedList'),
  });
  return (
    <FormPage
      title="Interested"
      busy={save.busy}
      onSave={() => save.run({ ...route.params.data, ...form.values, is_interested: 1 })}
    >
      <TextField label="Name" {...form.of('name')} />
      <TextField label="Contact" kind="phone" max={15} {...form.of('contact')} />
      <TextField label="Notes" kind="lines" {...form.of('notes')} />
    </FormPage>
  );
}

export function MyClassifiedInterestedList({ navigation, route }: ScreenProps<{ data: ClassifiedPost }>) {
  const post = route.params.data;
  const interests = useLoad(CLASSIFIED_INTERESTED_LIST_URL, post);
  return (
    <ListScreen
      title={post.name}
      load={interests}
      row={data => (
        <CallRow
          title={data.name}
          lines={[data.notes, data.contact]}
          contact={data.contact}
          onPress={() => navigation.navigate('MyClassifiedInterestedDetail', { data })}
        />
      )}
    />
  );
}

export function MyClassifiedInterestedDetail({ route }: ScreenProps<{ data: ClassifiedInterest }>) {
  const { name, contact, notes } = route.params.data;
  return (
    <DetailsPage title="Interested Classifeied Detail">
      <Facts
        facts={[
          { icon: 'user', label: 'Name', value: name },
          { icon: 'phone', label: 'Contact', value: contact, onPress: () => call(String(contact)) },
          { icon: 'file-text', label: 'Notes :', value: notes },
        ]}
      />
    </DetailsPage>
  );
}

const styles = StyleSheet.create({
  cover: { width: 60, height: 60, borderRadius: 8 },
  side: { alignItems: 'flex-end', gap: space.tiny },
  category: { alignSelf: 'flex-start', paddingHorizontal: 6, paddingVertical: 1, borderWidth: 1, borderRadius: 4 },
  interested: { minHeight: 44, paddingHorizontal: space.small, borderRadius: 5, backgroundColor: '#E1F3FD' },
});
