import { SOCIETY_SAVE_URL, societyType } from '../../protocol/society/societies.ts';
import { access } from '../scenarios/access.ts';

access('person', SOCIETY_SAVE_URL, 'none', {
  sample: () => ({
    type: societyType.building,
    app_name: 'New Court',
    total_wings: 1,
    selectedState: [27],
    address: 'Pune',
  }),
});
