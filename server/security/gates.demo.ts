import type { Demo } from '../scenarios/demo.ts';
import { Gates } from './gate-records.ts';

export default function gates({ db, meadows }: Demo) {
  return ['Main gate', 'Garden gate'].map(name => db.insert(Gates, { society_id: meadows.id, name }));
}
