import { fixture } from '../scenarios/fixtures.ts';
import { MemberBloodGroups } from './blood-groups.ts';

fixture('home', ({ db, resident }) => db.insert(MemberBloodGroups, { membership_id: resident.id, blood_group_id: 1 }));
