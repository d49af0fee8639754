import { randomBytes } from 'node:crypto';
import type { OpenCall } from '../api.ts';
import { accountsOf } from './accounts.ts';

const letters = {
  confirmation: {
    subject: 'Confirmez votre adresse courriel',
    message:
      "Quelqu'un s'est inscrit à Tolvanex avec cette adresse. Si c'est vous, ouvrez ce lien d'ici trois jours pour la confirmer et choisir votre mot de passe : celui qui a été tapé à l'inscription n'a pas été gardé. Sinon, ignorez ce courriel.",
    path: 'mot-de-passe',
    minutes: 3 * 24 * 60,
  },
  activation: {
    subject: 'Activez votre compte Tolvanex',
    message:
      "Votre service de garde vous a ouvert un compte Tolvanex. Ouvrez ce lien d'ici sept jours pour l'activer et choisir votre mot de passe.",
    path: 'mot-de-passe',
    minutes: 7 * 24 * 60,
  },
  reset: {
    subject: 'Choisissez un nouveau mot de passe',
    message:
      "Un nouveau mot de passe a été demandé pour votre compte Tolvanex. Ouvrez ce lien d'ici deux heures pour le choisir. Si vous n'avez rien demandé, ignorez ce courriel : votre mot de passe reste le même.",
    path: 'mot-de-passe',
    minutes: 120,
  },
  secondFactor: {
    subject: 'Réinitialisez votre connexion multi-facteurs',
    message:
      "Un service de garde a demandé de réinitialiser la connexion multi-facteurs de votre compte Tolvanex. Si vous n'avez plus l'application qui donne vos codes, ouvrez ce lien d'ici deux heures. Sinon, ignorez ce courriel : rien ne change.",
    path: 'multi-facteurs',
    minutes: 120,
  },
};

/** Each page accepts the codes of its own links alone, and none that somebody types at the sign-in. */
export const linkCode = (path: string, code: string) => `${path}/${code}`;

/** Mails a link that opens its page once. */
export function mailLink(
  { address, common, outbox }: OpenCall,
  letter: keyof typeof letters,
  email: string,
): void {
  const { subject, message, path, minutes } = letters[letter];
  const code = randomBytes(24).toString('base64url');
  accountsOf(common).keepCode(linkCode(path, code), email, minutes);
  const link = `${address}/compte/${path}?code=${code}`;
  outbox.send('email', email, { subject, message, link });
}
