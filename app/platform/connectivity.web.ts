/** Reports whether there is a connection, now and after each change. Returns a function that unsubscribes. */
export function onConnection(listener: (connected: boolean) => void) {
  const report = () => listener(navigator.onLine);
  const changes = ['online', 'offline'];
  for (const change of changes) addEventListener(change, report);
  report();
  return () => changes.forEach(change => removeEventListener(change, report));
}
