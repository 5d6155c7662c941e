import { GET_CITY_LISTS } from '../../protocol/society/societies.ts';
import { access } from '../scenarios/access.ts';

access('person', GET_CITY_LISTS, 'none');
