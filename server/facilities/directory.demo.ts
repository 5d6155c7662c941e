import type { Demo } from '../scenarios/demo.ts';
import { membershipFor } from '../security/staff-records.ts';
import { EmergencyNumbers, vendorCategories, Vendors } from './directory-records.ts';

const numbers = {
  Ambulance: '108',
  Fire: '101',
  Police: '112',
  'Lift Helpline': '02025550142',
  'Security Desk': '02025550100',
};

export default function directory(demo: Demo) {
  const { db, meadows, members } = demo;
  const society_id = meadows.id;
  for (const [name, number] of Object.entries(numbers)) db.insert(EmergencyNumbers, { society_id, name, number });
  for (const [category, name, company_name, description, contact] of [
    [
      'Pest Control',
      'Rita Dsouza',
      'Dsouza Pest Care',
      'Termites, cockroaches and mosquitoes.',
      members.vendor.contact,
    ],
    ['Plumber', 'Mahesh Gaikwad', '', 'Leaks, taps and geysers, also on Sundays.', '9400000001'],
    ['Chemist', 'Anil Shah', 'Lake Road Medicals', 'Delivers until 11 pm.', '9400000002'],
  ])
    db.insert(Vendors, {
      society_id,
      membership_id: membershipFor(demo, society_id, 'vendor', { first_name: name, contact }),
      category_id: vendorCategories.find(option => option.name === category)!.id,
      name,
      company_name,
      description,
      contact,
      address: 'Baner, Pune',
    });
}
