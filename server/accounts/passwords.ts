import { createHash, randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import { normalized } from '#kit/text/normalized';

const derive = promisify<string, Buffer, number, Buffer>(scrypt);

/** Salt and derived key, in base64: the only form in which a password is kept. */
export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  const key = await derive(normalized(password, 'NFKC'), salt, 32);
  return `${salt.toString('base64')}.${key.toString('base64')}`;
}

/** An unknown account costs as much time as a wrong password, so that nobody can tell them apart. */
export async function checkPassword(password: string, stored: string | null | undefined): Promise<boolean> {
  const [salt, key] = (stored || '.').split('.').map((part) => Buffer.from(part, 'base64'));
  const derived = await derive(normalized(password, 'NFKC'), salt, 32);
  return key.length === derived.length && timingSafeEqual(key, derived);
}

/** The only form in which a long random secret is kept: a code of a letter, a token, that of a wall screen. */
export const fingerprint = (secret: string): string =>
  createHash('sha256').update(secret).digest('base64url');
