import { Platform } from 'react-native';
import { newKey } from '../common/requests/keys.ts';
import type { System } from './links.ts';
import { read, write } from './storage.ts';

export const system = Platform.OS as System;

/** The device's details, under the server's field names. */
export function deviceFacts() {
  const os_version = system === 'web' ? '' : String(Platform.Version);
  return { device: system, brand: brand(), device_id: deviceId(), os_version };
}

function brand() {
  if (Platform.OS === 'android') return Platform.constants.Brand;
  return Platform.OS === 'ios' ? 'Apple' : '';
}

/** Generated once for each installation. */
function deviceId() {
  const stored = read('device_id');
  if (stored) return stored;
  const id = newKey();
  void write({ device_id: id });
  return id;
}
