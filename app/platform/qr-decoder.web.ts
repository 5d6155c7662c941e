import { prepareZXingModule } from 'barcode-detector';
import { Asset } from 'expo-asset';
import decoder from 'zxing-wasm/reader/zxing_reader.wasm';

/** Most browsers have no decoder, and the camera library would fetch one from a third party. Ours comes with the app. */
export function prepareDecoder() {
  prepareZXingModule({ overrides: { locateFile: () => Asset.fromModule(decoder).uri } });
}
