import { APARTMENT_DETAILS_URL, APARTMENT_UPDATE_URL } from '../../protocol/society/societies.ts';
import { access } from '../scenarios/access.ts';

const size = { shows: ['total_wings', 'total_unit'] };

access(['admin', 'user'], APARTMENT_DETAILS_URL, 'none', { otherWing: size, neighbour: size });
access('admin', APARTMENT_UPDATE_URL, 35);
