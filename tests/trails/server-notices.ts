import type { Trail } from '../trails.ts';

export const trails: Trail[] = [
  { role: 'admin', from: 'SponserAds', params: () => ({ data: { image: 'green-corner.jpg', timer: 60_000 } }) },
  { role: 'admin', from: 'Migration', params: () => ({ data: { text: 'Back at noon.' } }) },
];
