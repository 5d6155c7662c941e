import { Image, StyleSheet } from 'react-native';
import { DEFAULT_IMAGE_URL } from '../../protocol/pictures.ts';

/** The server's poster that explains a way to pay. */
export const PaymentPicture = ({ name }: { name: string }) => (
  <Image source={{ uri: `${DEFAULT_IMAGE_URL}pg/${name}` }} aria-hidden resizeMode="contain" style={styles.poster} />
);

const styles = StyleSheet.create({ poster: { width: '100%', aspectRatio: 1 / 1.4 } });
