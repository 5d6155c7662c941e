import { BarcodeDetector, prepareZXingModule } from 'barcode-detector';
import { Asset } from 'expo-asset';
import decoder from 'zxing-wasm/reader/zxing_reader.wasm';

/** Most browsers have no decoder, and the camera library would fetch one from a third party. Ours comes with the app. */
export function prepareDecoder() {
  const isBuiltIn = globalThis.BarcodeDetector !== BarcodeDetector;
  if (isBuiltIn) return;
  // Made anew for each try: given the same function, the library would stay with the download that has failed.
  const overrides = { locateFile: () => Asset.fromModule(decoder).uri };
  prepareZXingModule({ overrides, fireImmediately: true }).catch(() => setTimeout(prepareDecoder, 3000));
}
