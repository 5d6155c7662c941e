import { post } from '../endpoint.ts';
import { storage_base_url } from '../settings.ts';

export const CLASSIFIED_LIST_URL = post('classifieds/all', { roles: ['user'], by: 'person' });
export const CLASSIFIED_DETAIL_URL = post('classifieds/details', { roles: ['user'], by: 'person' });
export const CLASSIFIED_INTERESTED_SAVE_URL = post('classifieds/interested/save', { roles: ['user'], by: 'person' });

// The person's own posts.
export const MY_CLASSIFIED_LIST_URL = post('classifieds/my/all', { roles: ['user'], by: 'person' });
export const CLASSIFIED_SAVE_URL = post('classifieds/save', { roles: ['user'], by: 'person', as: 'multipart' });
export const CLASSIFIED_DELETE_URL = post('classifieds/delete', { roles: ['user'], by: 'person' });
export const CLASSFIED_IMAGE_DELETE_URL = post('classifieds/image/delete', { roles: ['user'], by: 'person' });
export const CLASSIFIED_INTERESTED_LIST_URL = post('classifieds/interested/list', { roles: ['user'], by: 'person' });
export const CLASSIFIED_IMAGE_URL = `${storage_base_url}/classified/`;
