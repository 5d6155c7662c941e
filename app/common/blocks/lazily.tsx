import { useEffect, useState, type ComponentType, type ReactNode } from 'react';
import { Unreachable } from '../requests/requests.ts';

/**
 * A component whose bundle loads when it is first shown. React's own `lazy` never asks again for one that was lost on the
 * way. Here the screen fails, and its "Try again" asks anew.
 */
export function lazily<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  fallback?: ReactNode,
) {
  let loaded: ComponentType<Props> | undefined;
  return function Lazily(props: Props) {
    const [Loaded, setLoaded] = useState(() => loaded);
    const [isLost, setLost] = useState(false);
    useEffect(() => {
      load().then(
        bundle => setLoaded(() => (loaded = bundle.default)),
        () => setLost(true),
      );
    }, []);
    if (isLost) throw new Unreachable();
    return Loaded ? <Loaded {...props} /> : fallback;
  };
}
