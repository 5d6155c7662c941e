import { useEffect, useEffectEvent, useRef } from 'react';
import type { WebViewProps } from './web-view.tsx';

export function WebView({ uri, title, onLoad, onError, onMessage }: WebViewProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  const receive = useEffectEvent(({ source, data }: MessageEvent) => {
    if (source && source === frame.current?.contentWindow) onMessage?.(data);
  });
  useEffect(() => {
    const listener = (event: MessageEvent) => receive(event);
    window.addEventListener('message', listener);
    return () => window.removeEventListener('message', listener);
  }, []);
  return (
    <iframe
      ref={frame}
      src={uri}
      title={title}
      referrerPolicy="no-referrer"
      // Without "allow-top-navigation" a page can't replace the app.
      sandbox="allow-scripts allow-same-origin allow-forms allow-popups allow-modals"
      style={{ flex: 1, width: '100%', border: 0 }}
      onLoad={async ({ currentTarget }) => ((await hasLoaded(currentTarget)) ? onLoad() : onError())}
    />
  );
}

/**
 * A frame reports "load" after a failure too. A page of our own origin tells its status; of any other we can only learn
 * whether its host responds. The page itself is not requested again, because that may start a second payment.
 */
async function hasLoaded({ contentDocument, src }: HTMLIFrameElement) {
  if (!contentDocument)
    return fetch(new URL(src).origin, { method: 'HEAD', mode: 'no-cors', cache: 'no-store' }).then(
      () => true,
      () => false,
    );
  const [entry] = contentDocument.defaultView?.performance.getEntriesByType('navigation') ?? [];
  return ((entry as PerformanceNavigationTiming | undefined)?.responseStatus ?? 0) < 400;
}
