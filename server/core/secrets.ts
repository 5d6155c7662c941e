import { createCipheriv, createDecipheriv, createHash, hash, randomBytes, randomInt } from 'node:crypto';

export const newToken = () => randomBytes(24).toString('base64url');
export const newCode = () => String(randomInt(0, 1_000_000)).padStart(6, '0');

/** What is stored of a token or code: enough to recognize it, but not to use it. */
export const fingerprint = (secret: string | Uint8Array) => hash('sha256', secret, 'base64url');

/** The secret must be too long to guess: it is not stretched like a password. */
export function encrypt(plain: string, secret: string) {
  const nonce = randomBytes(12);
  const cipher = createCipheriv('aes-256-gcm', keyOf(secret), nonce);
  const encrypted = Buffer.concat([cipher.update(plain, 'utf8'), cipher.final()]);
  return Buffer.concat([nonce, cipher.getAuthTag(), encrypted]);
}

export function decrypt(encrypted: Uint8Array, secret: string) {
  const decipher = createDecipheriv('aes-256-gcm', keyOf(secret), encrypted.subarray(0, 12));
  decipher.setAuthTag(encrypted.subarray(12, 28));
  return Buffer.concat([decipher.update(encrypted.subarray(28)), decipher.final()]).toString('utf8');
}

const keyOf = (secret: string) => createHash('sha256').update(`seal ${secret}`).digest();
