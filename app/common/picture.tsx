import { useState, type ReactElement } from 'react';
import { Image, StyleSheet, View, type StyleProp, type ViewStyle } from 'react-native';
import { surface } from './colors.ts';
import { s } from './theme.ts';

type PictureProps = {
  uri?: string;
  /** Shown without a picture and when it fails to load: the address of a default picture, or an element. */
  fallback: string | ReactElement;
  /** Size and shape. */
  style: StyleProp<ViewStyle>;
};

/** A picture from the server. Screen readers skip it, so the text beside it must say what it shows. */
export function Picture({ uri, fallback, style }: PictureProps) {
  const [failed, setFailed] = useState<string>();
  const shown = uri && uri !== failed ? uri : fallback;
  return (
    <View aria-hidden style={[s.center, styles.frame, style]}>
      {typeof shown === 'string' ? (
        <Image key={shown} source={{ uri: shown }} onError={() => setFailed(uri)} style={styles.image} />
      ) : (
        shown
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { overflow: 'hidden', backgroundColor: surface.shaded },
  image: { width: '100%', height: '100%' },
});
