import { api_base_url, storage_base_url } from './settings.ts';

// Pictures that many screens show. A person's small picture lies in the same folder under "thumbnail/".
export const USER_PROFILE_PICTURE_URL = `${storage_base_url}/user/`;
export const USER_ID_PICTURE_URL = `${api_base_url}/uploads/id_image/`;

export const DEFAULT_BLACK_USER_IMAGE_URL = `${api_base_url}/assets/default/user-black.png`;
export const NO_IMAGE_URL = `${api_base_url}/uploads/no-image.png`;
export const LOGO_IMAGE_URL = `${api_base_url}/assets/logo_new.png`;
export const IMAGE_URL = `${api_base_url}/assets/images/`;
export const DEFAULT_IMAGE_URL = `${api_base_url}/assets/default/`;
