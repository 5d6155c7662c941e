import {
  PERSONAL_PROFILE_SAVE_URL,
  PERSONAL_PROFILE_URL,
  PROFILE_SAVE_URL,
  PROFILE_URL,
} from '../../protocol/account/profiles.ts';
import { access } from '../scenarios/access.ts';

access('person', PERSONAL_PROFILE_URL, 'none');
access('person', PERSONAL_PROFILE_SAVE_URL, 'none', {
  sample: () => ({ first_name: 'Meera', country_code_1: '91', contact: '9700000001' }),
});
access(['admin', 'user'], PROFILE_URL, 'none');
access(['admin', 'user'], PROFILE_SAVE_URL, 'none', { sample: () => ({ first_name: 'Meera', blood_group: [1, 7] }) });
