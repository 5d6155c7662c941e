/*
 * Declares the access to the endpoints for past members, with sample requests for saving and
 * deleting. Saving has two samples, as a `unit_id` adds an entry and an `id` changes one.
 */
import {
  MEMBERHISTORY_DELETE_URL,
  MEMBERHISTORY_LIST_URL,
  MEMBERHISTORY_SAVE_URL,
  memberType,
} from '../../protocol/society/members.ts';
import { access } from '../scenarios/access.ts';
import { fixture } from '../scenarios/fixtures.ts';
import { PastMembers } from './past-members.ts';

const pastMember = fixture('home', ({ db, society, unit, tag }) =>
  db.insert(PastMembers, {
    society_id: society.id,
    unit_id: unit.id,
    unit_status_id: memberType.owner,
    first_name: tag,
  }),
);
/**
 * The type is posted as a list of one, which the endpoint unwraps.
 */
const form = { first_name: 'Lata', unit_status_id: [memberType.owner] };

access('admin', MEMBERHISTORY_LIST_URL, 136);
access('admin', MEMBERHISTORY_SAVE_URL, 24, { sample: ({ unit }) => ({ ...form, unit_id: unit.id }) });
access('admin', MEMBERHISTORY_SAVE_URL, 24, { sample: ({ get }) => ({ ...form, id: get(pastMember) }) });
access('admin', MEMBERHISTORY_DELETE_URL, 24, { sample: ({ get }) => ({ id: get(pastMember) }) });
