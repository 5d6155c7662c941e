import { WebView as NativeWebView, type WebViewMessageEvent } from 'react-native-webview';

export type WebViewProps = {
  uri: string;
  /** Names the page for screen readers. */
  title: string;
  /** Called for each page that has loaded. A page with an error status may call both. */
  onLoad: () => void;
  onError: () => void;
  /**
   * The page has posted a message: on a phone with `window.ReactNativeWebView.postMessage(text)`, in a browser with
   * `window.parent.postMessage(text, '*')`.
   */
  onMessage?: (data: unknown) => void;
};

/** A web page inside the app. Its scripts run, and its links open inside it. */
export const WebView = ({ uri, title, onLoad, onError, onMessage }: WebViewProps) => (
  <NativeWebView
    source={{ uri }}
    accessibilityLabel={title}
    onLoad={onLoad}
    onError={onError}
    onHttpError={onError}
    onMessage={onMessage && (({ nativeEvent }: WebViewMessageEvent) => onMessage(nativeEvent.data))}
  />
);
