import { read, write } from '../platform/storage.ts';
import { startFrom } from './start.ts';

/** The route at which the app begins: after its start, a login and a logout. */
export function begin() {
  const { route, keep } = startFrom(read);
  void write(keep);
  return route;
}
