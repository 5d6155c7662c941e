import { useState, type ReactElement, type ReactNode } from 'react';
import { Image, StyleSheet, View, type StyleProp, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { surface } from '../theme/colors.ts';
import { useTheme } from '../theme/role.tsx';
import { s } from '../theme/theme.ts';
import { CardTitle } from './dialogs.tsx';
import { Layer } from './layers.tsx';
import { Button, Loading, Press } from './press.tsx';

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

type EnlargeableProps = { uri?: string; label?: string; style?: StyleProp<ViewStyle>; children: ReactNode };

/** A tap on its children shows the picture at `uri` full screen. Without one they can't be tapped. */
export function Enlargeable({ uri, children, ...press }: EnlargeableProps) {
  const [isOpen, setOpen] = useState(false);
  const close = () => setOpen(false);
  if (!uri) return children;
  return (
    <>
      <Press {...press} onPress={() => setOpen(true)}>
        {children}
      </Press>
      {isOpen && (
        <Layer onBack={close}>
          <Preview uri={uri} onClose={close} />
        </Layer>
      )}
    </>
  );
}

function Preview({ uri, onClose }: { uri: string; onClose: () => void }) {
  const title = 'Preview';
  const theme = useTheme();
  const { top, bottom } = useSafeAreaInsets();
  const [loading, setLoading] = useState(true);
  return (
    <View role="dialog" aria-label={title} style={[s.fill, styles.preview, { paddingTop: top }]}>
      <CardTitle title={title} onClose={onClose} />
      <View style={s.fill}>
        <Image
          source={{ uri }}
          accessibilityLabel={title}
          resizeMode="contain"
          onLoadEnd={() => setLoading(false)}
          style={StyleSheet.absoluteFill}
        />
        {loading && <Loading />}
      </View>
      <Button
        text="Close"
        onPress={onClose}
        style={[theme.formButton, { height: theme.formButton.height + bottom, paddingBottom: bottom }]}
        textStyle={theme.formButtonText}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { overflow: 'hidden', backgroundColor: surface.shaded },
  preview: { backgroundColor: surface.card },
  image: { width: '100%', height: '100%' },
});
