import {
  CLASSFIED_IMAGE_DELETE_URL,
  CLASSIFIED_DELETE_URL,
  CLASSIFIED_DETAIL_URL,
  CLASSIFIED_INTERESTED_LIST_URL,
  CLASSIFIED_INTERESTED_SAVE_URL,
  CLASSIFIED_LIST_URL,
  CLASSIFIED_SAVE_URL,
  MY_CLASSIFIED_LIST_URL,
} from '../../protocol/facilities/classifieds.ts';
import { access } from '../scenarios/access.ts';
import { fixture, type HomeScope } from '../scenarios/fixtures.ts';
import { ClassifiedInterests, ClassifiedPhotos, Classifieds } from './classified-records.ts';

/** A post for the own society only, so that no other society may learn of it. */
const post = fixture('home', ({ db, resident, tenant, tag }) => {
  const sofa = { name: `${tag} sofa`, category_id: 1, type_id: 1, is_apartment: 1 };
  const classified_id = db.insert(Classifieds, { person_id: resident.person_id!, ...sofa });
  const photo = db.insert(ClassifiedPhotos, { classified_id, file: `${tag}.jpg` });
  db.insert(ClassifiedInterests, { classified_id, person_id: tenant.person_id!, name: `${tag} buyer` });
  return { classified_id, photo };
});

const ofPost = ({ get }: HomeScope) => ({ id: get(post).classified_id });
const seen = { shows: ['data', 'total', 'media'] };
const answered = { shows: ['message'], changes: [ClassifiedInterests] };

access('person', CLASSIFIED_LIST_URL, 'none', { neighbour: seen, otherWing: seen });
access('person', CLASSIFIED_DETAIL_URL, 'none', { sample: ofPost, neighbour: seen, otherWing: seen });
access('person', CLASSIFIED_INTERESTED_SAVE_URL, 'none', {
  sample: home => ({ ...ofPost(home), name: 'Asha', contact: '9555500002' }),
  neighbour: answered,
  otherWing: answered,
});
access('person', MY_CLASSIFIED_LIST_URL, 'none');
access('person', CLASSIFIED_SAVE_URL, 'none', {
  sample: home => ({ ...ofPost(home), type_id: 1, category_id: 1, name: 'Bed', price: '900', selectedState: 27 }),
});
access('person', CLASSFIED_IMAGE_DELETE_URL, 'none', {
  sample: ({ get }) => ({ id: get(post).photo, classified_id: get(post).classified_id }),
});
access('person', CLASSIFIED_DELETE_URL, 'none', { sample: ofPost });
access('person', CLASSIFIED_INTERESTED_LIST_URL, 'none', { sample: ofPost });
