/** Tells whether there is a connection, now and after every change, until the returned function is called. */
export function onConnection(listener: (connected: boolean) => void) {
  const tell = () => listener(navigator.onLine);
  const changes = ['online', 'offline'];
  for (const change of changes) addEventListener(change, tell);
  tell();
  return () => changes.forEach(change => removeEventListener(change, tell));
}
