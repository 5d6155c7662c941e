import { post, type DataResponse, type ListResponse, type Upload, type Versioned } from '../endpoint.ts';
import type { Named } from '../options.ts';
import { storage_base_url } from '../settings.ts';

/** Our server publishes a post at once; another may keep it pending. */
export const postStatus = { pending: 1, published: 2 } as const;
export const maxPhotos = 6;

export type ClassifiedPost = Versioned & {
  id: number;
  name: string;
  desc: string;
  price: number | string;
  category_id: number;
  cat_name: string;
  type_id: number;
  type_name: string;
  color: string;
  is_negotiable: number;
  /** `is_negotiable` in words. */
  negotiable: string;
  /** 1: only for people who share a society with the poster. */
  is_apartment: number;
  state_id: number;
  city_id: number;
  city_name: string;
  area: string;
  address: string;
  /** The cover: the file of the first photo. */
  image: string;
  created_at: string;
  person_name: string;
  status: number;
};

export type ClassifiedPhoto = { id: number; file: string };
export type ClassifiedInterest = { id: number; name: string; contact: string; notes: string };

export type ClassifiedOptions = { categories?: Named[]; types?: Named[] };

type Posts = ListResponse<ClassifiedPost> & ClassifiedOptions;
type Details = DataResponse<ClassifiedPost> & { media?: ClassifiedPhoto[] };

type PostForm = Partial<Record<keyof ClassifiedPost, string | number>> & {
  /** A stored photo comes again as its address, without a file. */
  'images[]': (Upload | string)[];
  selectedState: number | '';
  /** The city. */
  selectedItems: number | '';
};

const byPerson = { roles: ['user'], by: 'person' } as const;

export const CLASSIFIED_LIST_URL = post<{ search: string }, Posts>('classifieds/all', byPerson);
export const CLASSIFIED_DETAIL_URL = post<{ id: number }, Details>('classifieds/details', byPerson);
/** The `id` is the post's. */
export const CLASSIFIED_INTERESTED_SAVE_URL = post<Partial<ClassifiedInterest> & { is_interested: number }>(
  'classifieds/interested/save',
  byPerson,
);

// The person's own posts.
export const MY_CLASSIFIED_LIST_URL = post<{}, Posts>('classifieds/my/all', byPerson);
export const CLASSIFIED_SAVE_URL = post<PostForm>('classifieds/save', { ...byPerson, as: 'multipart' });
export const CLASSIFIED_DELETE_URL = post<{ id: number }>('classifieds/delete', byPerson);
export const CLASSFIED_IMAGE_DELETE_URL = post<ClassifiedPhoto & { uri: string; classified_id?: number }>(
  'classifieds/image/delete',
  byPerson,
);
export const CLASSIFIED_INTERESTED_LIST_URL = post<{ id: number }, ListResponse<ClassifiedInterest>>(
  'classifieds/interested/list',
  byPerson,
);
export const CLASSIFIED_IMAGE_URL = `${storage_base_url}/classified/`;
