import { randomBytes, randomInt } from 'node:crypto';
import type { OpenCall } from '../api.ts';
import { accountsOf, type Account, type Accounts } from './accounts.ts';
import type { ClientName } from './clients.ts';
import { devicesOf, type Device } from './devices.ts';
import { partnerMarker } from './partner.ts';
import { linkCode } from './letters.ts';
import { phonesOf } from './phones.ts';
import { addressesOf } from './access.ts';
import { administratorsOf, clientOf, profilesOf, type Profile } from './profiles.ts';
import { enrolmentAddress, isCodeValid, newSecret } from './totp.ts';
import { beginGuess, countMessage } from './tries.ts';

/** What a sign-in still lacks, in the words that the dialogs of the applications know. */
interface Missing {
  error: string;
  error_description?: string;
}

/** Groups of users, with their application parameter and the option by which a client asks them for a code. */
const groups = {
  admin: { parameter: 'OtpAdmin', option: 68 },
  educator: { parameter: 'OtpEmploye', option: 69 },
  contact: { parameter: 'OtpContact', option: 70 },
};
const ownChoice = 71;

function groupOf({ Roles, PersonneTypeId }: Profile) {
  if (Roles.split(',').includes('1')) return groups.admin;
  return PersonneTypeId === 2 || PersonneTypeId === 3 ? groups.educator : groups.contact;
}

/** "none" when codes are not offered to the person, "mandatory" when nobody asks her. */
export function codePolicy({ databases }: OpenCall, profile: Profile): string {
  return databases[clientOf(profile)].one('parameter', { name: groupOf(profile).parameter })?.value ?? 'none';
}

function needsCode(call: OpenCall, profile: Profile): boolean {
  const policy = codePolicy(call, profile);
  if (policy === 'none' || policy === 'mandatory') return policy === 'mandatory';
  const db = call.databases[clientOf(profile)];
  return (
    db.one('client_option', { option_id: groupOf(profile).option })?.value === 'true' ||
    db.one('personne_option', { option_id: ownChoice, personne_id: profile.PersonneId })?.value === 'true'
  );
}

/** The dialogs send each code once: whoever still has to approve the device must not be asked for it again. */
const passed = (email: string, device_id: string) => `authenticator/${email}/${device_id}`;

export const forgetPassed = (accounts: Accounts, email: string, device_id: string) =>
  accounts.useCode(passed(email, device_id));

/** The code of an authenticator application, when one of the account's profiles asks for it. */
export function missingCode(
  call: OpenCall,
  account: Account,
  { otpCode, device_id = '' }: Record<string, string | undefined>,
): Missing | null {
  const { email } = account;
  if (!profilesOf(call, email).some((profile) => needsCode(call, profile))) return null;
  const accounts = accountsOf(call.common);
  if (accounts.ownerOf(passed(email, device_id))) return null;
  const secret = account.otp ?? accounts.enrolment(email, device_id) ?? newSecret();
  if (otpCode) {
    const guess = beginGuess(call.common, { email, ip: call.request.ip, device_id });
    // Whoever has looked over her shoulder can't use it once more.
    const used = `used/${email}/${otpCode.replace(/\s/g, '')}`;
    if (!isCodeValid(secret, otpCode) || accounts.ownerOf(used)) return { error: 'otp_error' };
    guess.wasRight();
    accounts.keepCode(used, email, 2);
    if (!account.otp) accounts.setOtp(email, secret);
    accounts.keepCode(passed(email, device_id), email, 5);
    return null;
  }
  if (account.otp) return { error: 'otp_required' };
  accounts.beginEnrolment(email, device_id, secret);
  return {
    error: 'otp_reset_required',
    error_description: `${secret};${enrolmentAddress(email, secret)}`,
  };
}

interface Attempt {
  readonly client: ClientName;
  readonly device: Device;
  /** Her own phone, when she is an administrator there. */
  readonly ownPhone?: string | null;
  /** Nobody else could approve it, and she has no phone. */
  readonly isAlone: boolean;
  readonly name: string;
}

/**
 * The devices, one a client, through which somebody comes in. Where a client asks for an approval of new ones, an
 * administrator gives it, or a code sent to the administrator's own phone (`suffix` is "SMS", then that code). The only one,
 * without a phone, gets a letter. Until then she works for her other clients alone; without any, the sign-in is refused.
 */
export function devicesFor(
  call: OpenCall,
  email: string,
  form: Record<string, string | undefined>,
  suffix = '',
): Missing | ReadonlyMap<ClientName, Device> {
  const accounts = accountsOf(call.common);
  const devices = devicesOf(call.common);
  const { device_id = '', device_info } = form;
  const attempts = new Map<ClientName, Attempt>();
  for (const profile of profilesOf(call, email).filter(({ Locked }) => !Locked)) {
    const client = clientOf(profile);
    const isAdmin = groupOf(profile) === groups.admin;
    if (attempts.has(client) && !isAdmin) continue;
    const description = device_info || 'Appareil inconnu';
    const device = devices.visit({ client, email, ip: call.request.ip, device_id, description });
    const db = call.databases[client];
    const ownPhone = isAdmin ? db.one('personne', { id: profile.PersonneId })?.telephone3 : null;
    const others = administratorsOf(db).filter(({ id }) => id !== profile.PersonneId);
    const isAlone =
      isAdmin && !ownPhone && !others.flatMap(addressesOf).some((address) => accounts.isActive(address));
    attempts.set(client, { client, device, ownPhone, isAlone, name: profile.personName });
  }
  const all = [...attempts.values()];
  const blocked = all.filter(({ device }) => !device.allowed);
  const own = blocked.find(({ ownPhone }) => ownPhone);
  if (own && suffix) {
    const missing = missingSms(call, email, own, suffix);
    if (missing) return missing;
  } else if (blocked.length) {
    for (const attempt of blocked) askAdministrators(call, attempt);
    const isShutOut = blocked.length === all.length;
    // She may be the only administrator there: her own phone is offered first, and who signs in again does without it.
    const offer = own && `offered/${email}/${own.device.id}`;
    if (isShutOut || (offer && !accounts.ownerOf(offer))) {
      if (offer) accounts.keepCode(offer, email, 10);
      const next = isShutOut
        ? "réessayez une fois qu'elle l'aura acceptée."
        : 'en attendant, connectez-vous de nouveau pour ouvrir vos autres services de garde.';
      // The dialog offers it beside a user name alone.
      const bySms = own && form['password'] !== partnerMarker;
      const code = bySms
        ? ' Vous pouvez aussi entrer tout de suite : « SMS » envoie un code à votre téléphone.'
        : '';
      const asked = blocked.every(({ isAlone }) => isAlone)
        ? "Comme personne d'autre ne peut le faire, autorisez-le vous-même : ouvrez le lien que vous venez de recevoir par courriel, puis connectez-vous de nouveau."
        : `Une demande a été envoyée à l'administration : ${next}${code}`;
      return {
        error: `no_user_allows_from_this_ip_code_push${own ? '_adm' : ''}`,
        error_description: `Cet appareil n'est pas encore autorisé. ${asked}`,
      };
    }
  }
  return new Map(all.map(({ client, device }) => [client, device]));
}

function missingSms(
  call: OpenCall,
  email: string,
  { client, device, ownPhone, name }: Attempt,
  suffix: string,
): Missing | null {
  const accounts = accountsOf(call.common);
  const keyOf = (code: string) => `sms/${email}/${device.id}/${code}`;
  if (suffix === 'SMS') {
    countMessage(call.common, 'sms', email);
    const code = String(randomInt(100_000, 1_000_000));
    accounts.keepCode(keyOf(code), email, 10);
    call.outbox.send('sms', ownPhone!, `Votre code de connexion Tolvanex : ${code}`);
    return { error: 'no_user_allows_from_this_ip_code' };
  }
  const guess = beginGuess(call.common, { email, ip: call.request.ip, device_id: device.device_id });
  if (!accounts.useCode(keyOf(suffix))) return { error: 'otp_error' };
  guess.wasRight();
  devicesOf(call.common).decide(client, device.id, true, `${name} (code SMS)`);
  return null;
}

/** On their phones, and in the list of those who wait. */
function askAdministrators(call: OpenCall, { client, device, isAlone }: Attempt): void {
  const { id, code, device_id: deviceId, email, emplacement } = device;
  const message = `Une tentative de connexion a été effectuée par ${email} depuis ${emplacement}`;
  // Whoever is told may approve it.
  const addresses = administratorsOf(call.databases[client]).flatMap(addressesOf);
  const phones = phonesOf(call.common, client, addresses);
  call.outbox.send('push', client, { action: 'authorization', id, code, deviceId, message, phones });
  if (!isAlone) return;
  countMessage(call.common, 'device letters', email);
  // The phones' code lives as long as the attempt; a letter ends with its time, or with a new password.
  const letter = randomBytes(24).toString('base64url');
  accountsOf(call.common).keepCode(linkCode(`appareil/${id}`, letter), email, 120);
  call.outbox.send('email', email, {
    subject: 'Autorisez votre nouvel appareil',
    message:
      "Quelqu'un vient d'ouvrir Tolvanex avec votre compte, sur un appareil qui n'est pas encore autorisé. Si c'est vous, ouvrez ce lien d'ici deux heures pour l'autoriser. Sinon, choisissez tout de suite un nouveau mot de passe.",
    link: `${call.address}/compte/appareil?id=${id}&code=${letter}`,
  });
}
