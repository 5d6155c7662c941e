import { numbered } from '../../protocol/options.ts';
import { palette } from '../../protocol/palette.ts';
import { table, types, type Row } from '../core/database/schema.ts';
import { People } from '../core/society/records.ts';

const { id, text, integer, flag, amount, of } = types;

export const photoFolder = '/storage/classified/';

export const categories = numbered(1, [
  'Furniture',
  'Electronics',
  'Home Appliances',
  'Vehicles',
  'Property',
  'Parking',
  'Books',
  'Toys and Kids',
  'Sports',
  'Services',
  'Other',
]);

/** The ids are stored, and are the positions in this list. */
export const postTypes = [
  { id: 1, name: 'Sell', color: palette.green },
  { id: 2, name: 'Buy', color: palette.blue },
  { id: 3, name: 'Rent', color: palette.amber },
  { id: 4, name: 'Give Away', color: palette.purple },
];

/** A post belongs to a person, not to one of their memberships. */
export const Classifieds = table(
  'classifieds',
  {
    id,
    person_id: of(People, 'cascade'),
    name: text,
    description: text,
    price: amount,
    category_id: integer,
    type_id: integer,
    is_negotiable: flag,
    is_apartment: flag,
    state_id: integer,
    city_id: integer,
    area: text,
    address: text,
    created_at: text,
  },
  { indexes: ['person_id, is_apartment'] },
);
export type ClassifiedRow = Row<typeof Classifieds>;

export const ClassifiedPhotos = table(
  'classified_photos',
  { id, classified_id: of(Classifieds, 'cascade'), file: text },
  {
    indexes: ['classified_id'],
    triggers: {
      classified_photo_removed: `after delete on classified_photos begin
        delete from files where path = '${photoFolder}' || old.file; end`,
    },
  },
);

export const ClassifiedInterests = table(
  'classified_interests',
  {
    id,
    classified_id: of(Classifieds, 'cascade'),
    person_id: of(People, 'cascade'),
    name: text,
    contact: text,
    notes: text,
  },
  { unique: ['classified_id, person_id'], indexes: ['person_id'] },
);
