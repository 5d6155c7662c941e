import { post, type DataResponse, type Upload } from '../endpoint.ts';
import type { Named } from '../options.ts';
import type { Place } from '../society/societies.ts';

/** Each choice is a list of one id. */
export type ServiceProviderRegistration = {
  image?: Upload;
  selectedCategory?: number[];
  company_name?: string;
  about_us?: string;
  time_information?: string;
  first_name?: string;
  last_name?: string;
  email: string;
  country_code_1: string;
  contact?: string;
  is_gst_bill?: number;
  selectedState?: number[];
  selectedCity?: number[];
  landmark?: string;
  address?: string;
};

type Options = { service: Named[]; states: Place[]; cities: Place[] };

export const USER_SERVICE_REQUIRED_INFO_URL = post<{}, DataResponse<Options>>('service/required/info', {
  roles: ['user'],
  by: 'person',
  as: 'form',
});
export const USER_SERVICE_REGISTER_SAVE_URL = post<ServiceProviderRegistration>('service/register/save', {
  roles: ['user'],
  by: 'person',
  as: 'multipart',
});
