import { getRandomBytes } from 'expo-crypto';

/** Names one press of a button, see Idempotency-Key. */
export const newKey = () => Array.from(getRandomBytes(16), byte => byte.toString(16).padStart(2, '0')).join('');
