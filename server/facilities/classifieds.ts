import {
  CLASSFIED_IMAGE_DELETE_URL,
  CLASSIFIED_DELETE_URL,
  CLASSIFIED_DETAIL_URL,
  CLASSIFIED_INTERESTED_LIST_URL,
  CLASSIFIED_INTERESTED_SAVE_URL,
  CLASSIFIED_LIST_URL,
  CLASSIFIED_SAVE_URL,
  maxPhotos,
  MY_CLASSIFIED_LIST_URL,
  postStatus,
  type ClassifiedInterest,
  type ClassifiedPhoto,
  type ClassifiedPost,
} from '../../protocol/facilities/classifieds.ts';
import { memberStatus } from '../../protocol/society/members.ts';
import { sqlFunction } from '../core/database/schema.ts';
import { sql, type Fragment } from '../core/database/sql.ts';
import { storeFile, UploadedFile } from '../core/documents/files.ts';
import { outdated, Refusal } from '../core/refusal.ts';
import { answerPerson, type PersonCall } from '../core/requests/answer.ts';
import { choice, flag, id, phone, required, text } from '../core/requests/read.ts';
import { edits, versionOf } from '../core/requests/versions.ts';
import { checkVerified } from '../core/society/people.ts';
import { citiesOf, readPlace } from '../society/places.ts';
import { readPrice } from './booking-records.ts';
import {
  categories,
  ClassifiedInterests,
  ClassifiedPhotos,
  Classifieds,
  photoFolder,
  postTypes,
  type ClassifiedRow,
} from './classified-records.ts';

/** The board has no pages: older posts are found by searching. */
const maxListed = 200;
/** Each search reads all posts, and everybody waits meanwhile. */
const maxPosts = 100;

const cityNames = new Map<number, string>();
function cityName(state_id: number, city_id: number) {
  if (city_id && !cityNames.has(city_id)) for (const { id, name } of citiesOf(state_id)) cityNames.set(id, name);
  return cityNames.get(city_id) ?? '';
}

sqlFunction(
  'classified_labels',
  (category_id: number, type_id: number, state_id: number, city_id: number) =>
    `${categories[category_id - 1].name} ${postTypes[type_id - 1].name} ${cityName(state_id, city_id)}`,
);

/**
 * A post "only for your society" shows to those who are active members of a society together with the poster. The poster
 * must have opened it, for anybody can found one and enter them there.
 */
const isVisibleTo = ({ person }: PersonCall) => sql`(
  not is_apartment or person_id = ${person.id} or exists (
    select 1 from memberships as theirs
    where theirs.person_id = classifieds.person_id and theirs.status = ${memberStatus.active} and theirs.last_login <> ''
      and theirs.society_id in (
        select society_id from memberships as mine
        where mine.person_id = ${person.id} and mine.status = ${memberStatus.active})))`;

/** Without a search each person has five places on the board for all, and five on that of their society. */
const isNewest = sql`id in (
  select id from classifieds as others
  where others.person_id = classifieds.person_id and others.is_apartment = classifieds.is_apartment
  order by id desc limit 5)`;

const formFields = [
  'type_id',
  'category_id',
  'name',
  'description',
  'price',
  'is_negotiable',
  'is_apartment',
  'place',
  'area',
  'address',
] as const;

/** A stored post as its form edits it: the state and the city are one value. */
const formValues = ({ state_id, city_id, ...post }: ClassifiedRow) => ({ ...post, place: { state_id, city_id } });

type Listed = ClassifiedRow & Pick<ClassifiedPost, 'image' | 'person_name'>;

/** The posts that meet a condition, newest first. */
const postsWhere = ({ db, person }: PersonCall, condition: Fragment, limit = -1) =>
  db.all<Listed>`
    select *,
      (select trim(first_name || ' ' || last_name) from people where id = person_id) as person_name,
      coalesce((select file from classified_photos where classified_id = classifieds.id order by id limit 1), '') as image
    from classifieds where ${condition} order by id desc limit ${limit}`.map((stored): ClassifiedPost => {
    const { person_id, description, price, ...post } = stored;
    return {
      ...post,
      desc: description,
      price: price / 100,
      cat_name: categories[post.category_id - 1].name,
      type_name: postTypes[post.type_id - 1].name,
      color: postTypes[post.type_id - 1].color,
      negotiable: post.is_negotiable ? 'Yes' : 'No',
      city_name: cityName(post.state_id, post.city_id),
      status: postStatus.published,
      version: person_id === person.id ? versionOf(formValues(stored), formFields) : undefined,
    };
  });

const listed = (data: ClassifiedPost[], message: string) => ({
  total: data.length,
  data,
  message,
  categories,
  types: postTypes,
});

function gone(): never {
  throw outdated('This post no longer exists.');
}

const visiblePost = (call: PersonCall, posted: unknown) =>
  postsWhere(call, sql`id = ${id(posted)} and ${isVisibleTo(call)}`)[0] ?? gone();

const ownPost = ({ db, person }: PersonCall, posted: unknown) =>
  db.find(Classifieds, { id: id(posted), person_id: person.id }) ?? gone();

const photosOf = ({ db }: PersonCall, classified_id: number) =>
  db.all<ClassifiedPhoto>`select id, file from classified_photos where classified_id = ${classified_id} order by id`;

answerPerson(CLASSIFIED_LIST_URL, {}, call => {
  const search = text(call.body.search, 'Search');
  const words = sql`concat_ws(' ', name, description, area, classified_labels(category_id, type_id, state_id, city_id))`;
  const isWanted = search ? sql`instr(lower(${words}), lower(${search}))` : isNewest;
  const message = search ? 'No post matches your search.' : 'No posts yet. Add the first one under "My List".';
  return listed(postsWhere(call, sql`${isVisibleTo(call)} and ${isWanted}`, maxListed), message);
});

answerPerson(MY_CLASSIFIED_LIST_URL, {}, call =>
  listed(postsWhere(call, sql`person_id = ${call.person.id}`), 'Something to sell, rent or find? Add your first post.'),
);

answerPerson(CLASSIFIED_DETAIL_URL, {}, call => {
  const data = visiblePost(call, call.body.id);
  return { data, media: photosOf(call, data.id) };
});

answerPerson(CLASSIFIED_SAVE_URL, {}, call => {
  const { db, body, person, now } = call;
  checkVerified(person);
  const before = id(body.id) ? ownPost(call, body.id) : undefined;
  if (!before && db.findAll(Classifieds, { person_id: person.id }).length >= maxPosts)
    throw new Refusal(`You can have at most ${maxPosts} posts. Please delete an old one first.`);
  const values = {
    type_id: choice(body.type_id, postTypes, 'Type'),
    category_id: choice(body.category_id, categories, 'Category'),
    name: required(body.name, 'Title', 100),
    description: text(body.desc, 'Description'),
    price: readPrice(body.price, 'Price'),
    is_negotiable: Number(flag(body.is_negotiable)),
    is_apartment: Number(flag(body.is_apartment)),
    place: readPlace({ selectedState: [body.selectedState], selectedItems: [body.selectedItems] }),
    area: text(body.area, 'Area', 100),
    address: text(body.address, 'Address', 500),
  };
  const { place, ...changes } = before ? edits(call, formValues(before), values) : values;
  const fields = { ...changes, ...place };
  if (before) db.update(Classifieds, before.id, fields);
  const classified_id = before?.id ?? db.insert(Classifieds, { person_id: person.id, created_at: now, ...fields });
  // Stored photos come again as parts without a file name. They are removed by their own request only.
  const added = [(body as { images?: unknown }).images]
    .flat()
    .filter(part => part instanceof UploadedFile && part.name);
  if (photosOf(call, classified_id).length + added.length > maxPhotos)
    throw new Refusal(`A post can have at most ${maxPhotos} photos.`);
  for (const photo of added) db.insert(ClassifiedPhotos, { classified_id, file: storeFile(db, photoFolder, photo) });
  return { message: before ? 'Your post is saved.' : 'Your post is published.' };
});

answerPerson(CLASSFIED_IMAGE_DELETE_URL, {}, call => {
  const { db, body } = call;
  db.run`delete from classified_photos where id = ${id(body.id)} and classified_id = ${ownPost(call, body.classified_id).id}`;
  return { message: 'Photo deleted.' };
});

answerPerson(CLASSIFIED_DELETE_URL, {}, call => {
  call.db.delete(Classifieds, ownPost(call, call.body.id).id);
  return { message: 'Your post is deleted.' };
});

answerPerson(CLASSIFIED_INTERESTED_SAVE_URL, {}, call => {
  const { db, body, person } = call;
  checkVerified(person);
  const post = visiblePost(call, body.id);
  if (db.find(Classifieds, { id: post.id, person_id: person.id })) throw new Refusal('This is your own post.');
  const values = {
    name: required(body.name, 'Name', 100),
    contact: required(phone(body.contact, 'Contact'), 'Contact'),
    notes: text(body.notes, 'Notes'),
  };
  db.run`delete from classified_interests where classified_id = ${post.id} and person_id = ${person.id}`;
  db.insert(ClassifiedInterests, { classified_id: post.id, person_id: person.id, ...values });
  return { message: `${post.person_name} can now see your interest and call you.` };
});

answerPerson(CLASSIFIED_INTERESTED_LIST_URL, {}, call => {
  const data = call.db.all<ClassifiedInterest>`
    select id, name, contact, notes from classified_interests
    where classified_id = ${ownPost(call, call.body.id).id} order by id desc`;
  return { total: data.length, data, message: 'Nobody has shown interest yet.' };
});
