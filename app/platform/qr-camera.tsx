import { Camera, CameraView } from 'expo-camera';
import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet } from 'react-native';
import { prepareDecoder } from './qr-decoder';

prepareDecoder();

type QrCameraProps = {
  /** Called again and again while a code is in view. */
  onRead: (text: string) => void;
  /** There is no camera, or the app may not use it. */
  onUnavailable: () => void;
};

/** Asks for the camera and fills its parent with the picture. The library is large: import this file lazily. */
export default function QrCamera({ onRead, onUnavailable }: QrCameraProps) {
  const [isAllowed, setAllowed] = useState(false);
  const giveUp = useEffectEvent(onUnavailable);
  useEffect(() => {
    Camera.requestCameraPermissionsAsync().then(
      ({ granted }) => (granted ? setAllowed(true) : giveUp()),
      () => giveUp(),
    );
  }, []);
  if (!isAllowed) return null;
  return (
    <CameraView
      facing="back"
      barcodeScannerSettings={{ barcodeTypes: ['qr'] }}
      onBarcodeScanned={({ data }) => onRead(data)}
      onMountError={onUnavailable}
      style={StyleSheet.absoluteFill}
    />
  );
}
