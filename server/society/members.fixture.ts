/*
 * Declares the access to the member list and to a member's details, for the committee and for
 * residents. For residents it also names the fields that a neighbour's record may show.
 */
import { MEMBER_DETAILES_URL, MEMBER_LIST_URL } from '../../protocol/society/members.ts';
import { access } from '../scenarios/access.ts';

/** What the directory shows of a neighbour. */
const row = [
  'id',
  'unit_id',
  'flat_number',
  'unit_status_id',
  'status',
  'house_type',
  'box_bg_color',
  'first_name',
  'last_name',
  'image',
  'country_code_1',
  'contact',
];
/**
 * The details show a neighbour's second number, email and work on top of the row, but no address
 * and no billing data.
 */
const card = [
  ...row,
  'house_type_id',
  'country_code_2',
  'contact2',
  'email',
  'business_type',
  'work',
  'contact_hide',
  'vehicle',
];

access('admin', MEMBER_LIST_URL, 143);
access('admin', MEMBER_DETAILES_URL, 143);
// `last_login` is expected to come back blank.
access('user', MEMBER_LIST_URL, 1, {
  neighbour: { shows: [...row, 'wings', 'total', 'total_member', 'total_family'], blanks: ['last_login'] },
});
access('user', MEMBER_DETAILES_URL, 1, { neighbour: { shows: card } });
