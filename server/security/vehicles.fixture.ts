import { fixture } from '../scenarios/fixtures.ts';
import { plateOf, Vehicles } from './vehicle-records.ts';

export const vehicle = fixture('home', ({ db, society, unit, tag }) =>
  db.insert(Vehicles, { society_id: society.id, unit_id: unit.id, number: `${tag} 12`, plate: plateOf(`${tag} 12`) }),
);
