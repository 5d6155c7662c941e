import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { WebView } from '../../platform/web-view';
import type { WebViewProps } from '../../platform/web-view.tsx';
import { surface } from '../theme/colors.ts';
import { s } from '../theme/theme.ts';
import { Button, Loading } from './press.tsx';
import { Empty } from './screen.tsx';

/** A web page that fills its parent: a spinner until the first page has loaded, and a word if one can't be loaded. */
export function WebPage(page: Pick<WebViewProps, 'uri' | 'title' | 'onMessage'>) {
  const [state, setState] = useState<'loading' | 'shown' | 'failed'>('loading');
  if (state === 'failed')
    return (
      <Empty icon="alert-circle" text="This page could not be loaded. Please check your connection.">
        <Button text="Try again" onPress={() => setState('loading')} />
      </Empty>
    );
  return (
    <View style={s.fill}>
      <WebView
        {...page}
        onLoad={() => setState(before => (before === 'loading' ? 'shown' : before))}
        onError={() => setState('failed')}
      />
      {state === 'loading' && (
        <View style={[StyleSheet.absoluteFill, { backgroundColor: surface.card }]}>
          <Loading />
        </View>
      )}
    </View>
  );
}
