import { randomBytes } from 'node:crypto';
import type { OpenCall } from '../api.ts';
import { accountsOf } from './accounts.ts';

const letters = {
  confirmation: { subject: 'Confirmez votre adresse courriel', path: 'mot-de-passe', minutes: 3 * 24 * 60 },
  activation: { subject: 'Activez votre compte Tolvanex', path: 'mot-de-passe', minutes: 7 * 24 * 60 },
  reset: { subject: 'Choisissez un nouveau mot de passe', path: 'mot-de-passe', minutes: 120 },
};

/** Each page accepts the codes of its own links alone, and none that somebody types at the sign-in. */
export const linkCode = (path: string, code: string) => `${path}/${code}`;

/** Mails a link that opens its page once. */
export function mailLink(
  { address, common, outbox }: OpenCall,
  letter: keyof typeof letters,
  email: string,
): void {
  const { subject, path, minutes } = letters[letter];
  const code = randomBytes(24).toString('base64url');
  accountsOf(common).keepCode(linkCode(path, code), email, minutes);
  const link = `${address}/compte/${path}?code=${code}`;
  outbox.send('email', email, { subject, link });
}
