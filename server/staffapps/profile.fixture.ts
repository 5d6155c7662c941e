import { PROFILE_SAVE_URL, PROFILE_URL } from '../../protocol/staffapps/profile.ts';
import { access } from '../scenarios/access.ts';

access(['worker', 'vendor'], PROFILE_URL, 'none');
for (const role of ['worker', 'vendor'] as const)
  access(role, PROFILE_SAVE_URL, 'none', {
    sample: home => ({ id: home[role].id, first_name: 'Renamed', designation_id: [3, 7], notes: 'Mornings' }),
  });
