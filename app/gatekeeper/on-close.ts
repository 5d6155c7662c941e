import { useEffect, useEffectEvent } from 'react';

/** Calls an operation that the opening screen has handed over, when this screen closes. */
export function useOnClose(operation?: () => void) {
  const run = useEffectEvent(() => operation?.());
  useEffect(() => () => run(), []);
}
