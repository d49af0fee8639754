/*
 * Answers a sign-in form with an access token and a refresh token. A password grant has to pass
 * the account, the second factor and the devices before a sign-in is stored, so an attempt refused
 * on the way leaves none behind. A refresh skips these checks and prolongs the stored sign-in.
 * Both ways end in `answer`, which works out the profiles anew, so changed roles and locks show at
 * the next refresh.
 */
import { longest } from '#domain/rules/registration';
import type { OpenCall } from '../api.ts';
import type { Databases } from '../databases.ts';
import { Refusal } from '../errors.ts';
import { accountsOf, type Account, type Accounts, type SignIn } from './accounts.ts';
import { devicesOf } from './devices.ts';
import { emailIn, partnerMarker } from './partner.ts';
import { checkPassword } from './passwords.ts';
import { profilesOf, welcomeParents, type Profile } from './profiles.ts';
import { devicesFor, forgetPassed, missingCode } from './secondFactor.ts';
import { beginGuess, inTurn } from './tries.ts';

interface Grant {
  access_token: string;
  token_type: 'bearer';
  expires_in: number;
  refresh_token: string;
}

/**
 * In seconds. It sets both the token's own expiry and the `expires_in` told to the client, so the
 * two agree.
 */
const accessLife = 3600;

/** The sign-in dialogs choose their text by `error`; a description replaces it. */
const refuse = (error: string, error_description?: string): never => {
  // Throws, so it can stand in an expression after `??` or in a ternary. Callers write `return
  // refuse(...)` where the compiler has to narrow a type afterwards, as it does not do so after
  // the bare call.
  throw new Refusal(400, error, { error, error_description });
};

/** Answers the form that the shell and the management application send to `token`. */
export async function grant(call: OpenCall, form: Record<string, string | undefined>): Promise<Grant> {
  if (form['grant_type'] === 'refresh_token') return refresh(call, form);
  if (form['grant_type'] !== 'password') return refuse('unsupported_grant_type');
  const accounts = accountsOf(call.common);
  const { username = '', password = '', device_id = '' } = form;
  // What follows a semicolon is no part of the address: `a@b;x` gives `a@b` and the suffix `x`. A
  // partner's token is passed on whole instead.
  const [typed = '', suffix] = username.split(';');
  const account =
    password === partnerMarker
      ? byPartner(accounts, username)
      : await byPassword(call, { email: typed, password, device_id });
  const { email } = account;
  // Asked only once the account is established, so a wrong password is refused before any code is
  // mentioned.
  const missing = missingCode(call, account, form);
  if (missing) return refuse(missing.error, missing.error_description);
  const devices = devicesFor(call, email, form, suffix);
  if ('error' in devices) return refuse(devices.error, devices.error_description);
  forgetPassed(accounts, email, device_id);
  const { signIn, refreshToken } = accounts.signIn(email, device_id);
  // The ties to the devices need the id of the sign-in, so it is made first.
  devicesOf(call.common).bind(signIn.id, devices);
  return answer(call, signIn, refreshToken);
}

/** The account that this password opens; a refusal names its reason. */
export async function byPassword(
  { common, request }: OpenCall,
  { email, password, device_id = '' }: { email: string; password: string; device_id?: string },
): Promise<Account> {
  if (email.length > longest.email) refuse('invalid_grant', "L'adresse courriel est trop longue.");
  if (password.length > longest.password) refuse('invalid_grant', 'Le mot de passe est trop long.');
  // Attempts on one address wait for each other, so each guess is counted before the next begins.
  // Otherwise many sent at once could all start from the same count.
  return inTurn(email, async () => {
    const guess = beginGuess(common, { email, ip: request.ip, device_id });
    const account = accountsOf(common).find(email);
    // Her letter has not been used yet: there is no password that could be wrong.
    const isNew = account && !account.active && !account.password;
    // An unknown address goes through the password check too, with no hash, and gets the same
    // refusal as a wrong password.
    const isRight = isNew || (await checkPassword(password, account?.password));
    if (!account || !isRight) return refuse('invalid_grant');
    // Comes before the check for confirmation: a new account is still refused there, but its
    // attempt does not count as a wrong guess.
    guess.wasRight();
    return confirmed(account);
  });
}

const confirmed = (account: Account): Account => (account.active ? account : refuse('email_not_confirmed'));

/**
 * Unlike `byPassword`, it tells when there is no account, since the partner's token has already
 * yielded the address.
 */
function byPartner(accounts: Accounts, idToken: string): Account {
  const email = emailIn(accounts, idToken);
  if (!email)
    return refuse('invalid_grant', 'Votre connexion chez le partenaire a expiré. Essayez de nouveau.');
  const account = accounts.find(email);
  return account
    ? confirmed(account)
    : refuse(
        'invalid_grant',
        "Cette adresse courriel n'a pas encore de compte ici. Créez-en un avec la même adresse.",
      );
}

function refresh(databases: Databases, form: Record<string, string | undefined>): Grant {
  const accounts = accountsOf(databases.common);
  const refreshToken = form['refresh_token'] ?? '';
  const signIn = accounts.prolong(refreshToken) ?? refuse('invalid_grant');
  // An absent key becomes an empty string, not undefined: that is how `answer` tells a refresh
  // from a sign-in and adds the list of profiles.
  return answer(databases, signIn, refreshToken, form['private_key'] ?? '');
}

/** The claims by which the shell builds its list of profiles; the refresh grant tells the whole list and the profile it was asked for. */
function answer(databases: Databases, signIn: SignIn, refreshToken: string, key?: string): Grant {
  const profiles = welcomeParents(databases, profilesOf(databases, signIn.email));
  // An unknown or empty key falls back to the first profile. Without any profile `current` is
  // undefined, and the claims taken from it have no value.
  const current = profiles.find((profile) => profile.Key === key) ?? profiles[0];
  const access_token = accountsOf(databases.common).signer.sign({
    sid: signIn.id,
    exp: Math.floor(Date.now() / 1000) + accessLife,
    unique_name: signIn.email,
    PERSON_ID: current?.PersonneId,
    CLIENT_ID: current?.ClientId,
    LOCALE_ID: 'fr-CA',
    ROLES: current?.Roles,
    ...Object.assign({}, ...profiles.map(profileClaims)),
    ...(key !== undefined && { AUTHENTICATION_APP: JSON.stringify(profiles) }),
  });
  // The refresh token goes back unchanged, so another holder of it can go on using it.
  return { access_token, token_type: 'bearer', expires_in: accessLife, refresh_token: refreshToken };
}

/**
 * The key is part of each name, so the claims of several profiles can be merged into one object
 * without overwriting each other.
 */
const profileClaims = (profile: Profile) => ({
  [`Client_${profile.Key}`]: profile.ClientId,
  [`PersonneId_${profile.Key}`]: profile.PersonneId,
  [`PersonneTypeId_${profile.Key}`]: profile.PersonneTypeId,
  [`PersonneRoles_${profile.Key}`]: profile.Roles,
  [`Locked_${profile.Key}`]: profile.Locked,
});
