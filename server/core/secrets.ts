import { createCipheriv, createDecipheriv, createHash, randomBytes, randomInt } from 'node:crypto';

export const newToken = () => randomBytes(24).toString('base64url');
export const newCode = () => String(randomInt(0, 1_000_000)).padStart(6, '0');

/** What the database keeps of a token or code: enough to know it again, too little to use it. */
export const fingerprint = (secret: string) => createHash('sha256').update(secret).digest('base64url');

/** Encrypts a text so that only who knows the secret can read it again. */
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
