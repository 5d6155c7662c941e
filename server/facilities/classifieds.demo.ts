import type { Demo } from '../scenarios/demo.ts';
import { citiesOf } from '../society/places.ts';
import { ClassifiedInterests, Classifieds } from './classified-records.ts';

const maharashtra = 27;

export default function classifieds({ db, members: { owner, neighbour }, daysAgo }: Demo) {
  const city_id = citiesOf(maharashtra).find(({ name }) => name === 'Pune')!.id;
  const place = { state_id: maharashtra, city_id, area: 'Baner', address: 'Green Meadows, 12 Lake Road' };
  const [asha, nisha] = [owner, neighbour].map(({ person_id }) => ({ person_id: person_id! }));
  const [sofa] = [
    {
      ...asha,
      name: 'Three-seater sofa',
      description: 'Teak frame, four years old.',
      price: 850_000,
      is_negotiable: 1,
    },
    { ...nisha, name: 'Covered parking space', category_id: 6, type_id: 3, price: 120_000, is_apartment: 1 },
    { ...nisha, name: 'Story books for ages 5 to 8', description: 'About thirty.', category_id: 7, type_id: 4 },
  ].map((post, at) =>
    db.insert(Classifieds, { category_id: 1, type_id: 1, created_at: daysAgo(8 - 3 * at).now, ...place, ...post }),
  );
  const interest = { name: 'Nisha Pillai', contact: neighbour.contact, notes: 'May I see it on Sunday?' };
  db.insert(ClassifiedInterests, { classified_id: sofa, ...nisha, ...interest });
}
