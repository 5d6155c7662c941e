import { Societies } from '../core/society/records.ts';
import type { Demo } from '../scenarios/demo.ts';
import { SponsorPictures } from './memberships.ts';

export default function sponsor({ db, meadows }: Demo) {
  db.update(Societies, meadows.id, { is_sponser: 1 });
  db.insert(SponsorPictures, { society_id: meadows.id, image: 'green-corner.jpg', timer: 2000 });
}
