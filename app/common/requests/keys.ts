import { getRandomBytes } from 'expo-crypto';

/** A random `Idempotency-Key`, one for each press of a button. */
export const newKey = () => Array.from(getRandomBytes(16), byte => byte.toString(16).padStart(2, '0')).join('');
