import {
  createCipheriv,
  createDecipheriv,
  createHash,
  randomBytes,
  randomInt,
  scryptSync,
  timingSafeEqual,
} from 'node:crypto';

export const newToken = () => randomBytes(24).toString('base64url');
export const newCode = () => String(randomInt(0, 1_000_000)).padStart(6, '0');

/** What the database keeps of a token or code: enough to know it again, too little to use it. */
export const fingerprint = (secret: string) => createHash('sha256').update(secret).digest('base64url');

const cost = { N: 2 ** 14, r: 8, p: 1 };

export function hashPassword(password: string) {
  const salt = randomBytes(16);
  return `${salt.toString('base64url')}.${scryptSync(password, salt, 32, cost).toString('base64url')}`;
}

export function isPassword(password: string, hashed: string) {
  const [salt, hash] = hashed.split('.').map(part => Buffer.from(part, 'base64url'));
  return Boolean(hash?.length) && timingSafeEqual(scryptSync(password, salt, 32, cost), hash);
}

/** Encrypts a text so that only who knows the secret can read it again. */
export function seal(plain: string, secret: string) {
  const nonce = randomBytes(12);
  const cipher = createCipheriv('aes-256-gcm', keyOf(secret), nonce);
  const sealed = Buffer.concat([cipher.update(plain, 'utf8'), cipher.final()]);
  return Buffer.concat([nonce, cipher.getAuthTag(), sealed]);
}

export function unseal(sealed: Uint8Array, secret: string) {
  const decipher = createDecipheriv('aes-256-gcm', keyOf(secret), sealed.subarray(0, 12));
  decipher.setAuthTag(sealed.subarray(12, 28));
  return Buffer.concat([decipher.update(sealed.subarray(28)), decipher.final()]).toString('utf8');
}

const keyOf = (secret: string) => createHash('sha256').update(`seal ${secret}`).digest();
