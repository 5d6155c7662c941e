import type { Demo } from '../scenarios/demo.ts';
import { Rules } from './rules.ts';

export default function rules({ db, meadows }: Demo) {
  for (const rules of [
    'Keep noise low between 10 pm and 7 am.',
    'Park only in your own slot. Visitors park beside the garden gate.',
    'Put out wet and dry waste separately by 9 am.',
    'Renovation work needs the consent of the committee, and is allowed from Monday to Saturday, 9 am to 6 pm.',
    'Keep pets on a leash in the lifts and the garden.',
  ])
    db.insert(Rules, { society_id: meadows.id, rules });
}
