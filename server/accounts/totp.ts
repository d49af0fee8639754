import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';

const letters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567';
const step = 30_000;

export const newSecret = () => Array.from(randomBytes(32), (byte) => letters[byte % 32]).join('');

/** The address that an authenticator application reads from the QR code. */
export const enrolmentAddress = (email: string, secret: string) =>
  `otpauth://totp/Tolvanex:${encodeURIComponent(email)}?secret=${secret}&issuer=Tolvanex`;

/** The six digits of RFC 6238 for a moment. */
export function codeAt(secret: string, time: number): string {
  const bits = Array.from(secret, (letter) => letters.indexOf(letter).toString(2).padStart(5, '0')).join('');
  const key = Buffer.from((bits.match(/.{8}/g) ?? []).map((byte) => parseInt(byte, 2)));
  const counter = Buffer.alloc(8);
  counter.writeBigUInt64BE(BigInt(Math.floor(time / step)));
  const hash = createHmac('sha1', key).update(counter).digest();
  const number = hash.readUInt32BE(hash[19] & 15) & 0x7fffffff;
  return String(number % 1_000_000).padStart(6, '0');
}

/** Accepts the neighbouring half-minutes too: a phone's clock is never exact. */
export function isCodeValid(secret: string, code: string, now = Date.now()): boolean {
  const typed = Buffer.from(code.replace(/\s/g, ''));
  return [-step, 0, step].some((shift) => {
    const expected = Buffer.from(codeAt(secret, now + shift));
    return typed.length === expected.length && timingSafeEqual(typed, expected);
  });
}
