import { GLOBAL_SEARCH_URL } from '../../protocol/facilities/search.ts';
import { access } from '../scenarios/access.ts';

const member = [
  'id',
  'first_name',
  'last_name',
  'show_number',
  'image',
  'country_code_1',
  'contact',
  'vehicle',
  'total_result',
  'message',
];

access('person', GLOBAL_SEARCH_URL, 'none', { sample: ({ tag }) => ({ search: tag }), neighbour: { shows: member } });
