import { CHANGE_PASSWORD_URL, FORGET_PASSWORD_URL } from '../../protocol/account/login.ts';
import { access } from '../scenarios/access.ts';

access('anyone', FORGET_PASSWORD_URL, 'none');
access('person', CHANGE_PASSWORD_URL, 'none', {
  sample: () => ({ old_password: 'secret', new_password: 'long enough', confirm_password: 'long enough' }),
});
