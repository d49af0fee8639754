import { randomInt } from 'node:crypto';
import { droit, sql, type OpenCall } from '../api.ts';
import type { Db } from '../db.ts';
import { estPartie } from '../personnes/employes.ts';
import { accountsOf, type Account } from './accounts.ts';
import { devicesOf, type Device } from './devices.ts';
import { phonesOf } from './phones.ts';
import { clientOf, profilesOf, type Profile } from './profiles.ts';
import { enrolmentAddress, isCodeValid, newSecret } from './totp.ts';

/** What a sign-in still lacks, in the words that the dialogs of the applications know. */
export interface Missing {
  error: string;
  error_description?: string;
  /** A wrong code counts like a wrong password. */
  failed?: boolean;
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

/** The code of an authenticator application, when one of the account's profiles asks for it. */
export function missingCode(
  call: OpenCall,
  account: Account,
  { otpCode, device_id = '' }: Record<string, string | undefined>,
): Missing | null {
  if (!profilesOf(call, account.email).some((profile) => needsCode(call, profile))) return null;
  const accounts = accountsOf(call.common);
  // The dialogs send each code once: whoever still has to approve the device must not be asked for it again.
  const passed = `${account.email}/${device_id}/otp`;
  if (accounts.ownerOf(passed)) return null;
  const secret = account.otp ?? account.otp_pending ?? newSecret();
  if (otpCode) {
    if (!isCodeValid(secret, otpCode)) return { error: 'otp_error', failed: true };
    if (!account.otp) accounts.save(account.email, { otp: secret, otp_pending: null });
    accounts.keepCode(passed, account.email, 5);
    return null;
  }
  if (account.otp) return { error: 'otp_required' };
  accounts.save(account.email, { otp_pending: secret });
  return {
    error: 'otp_reset_required',
    error_description: `${secret};${enrolmentAddress(account.email, secret)}`,
  };
}

/** Those of today: the notice lets whoever gets it approve the sign-in. */
const administratorsOf = (db: Db): string[] =>
  db
    .all(
      'personne',
      sql`id IN (SELECT personne_id FROM role_personne WHERE role_id = ${droit.administration})`,
    )
    .filter((person) => !estPartie(person))
    .flatMap(({ usager, email_work }) => [usager, email_work].flatMap((text) => text?.toLowerCase() ?? []));

/**
 * The approval of a new device, where the client asks for it: by an administrator, or by a code sent to the
 * administrator's own phone (`suffix` is "SMS", then that code).
 */
export function missingApproval(
  call: OpenCall,
  email: string,
  form: Record<string, string | undefined>,
  suffix = '',
): Missing | null {
  const devices = devicesOf(call.common);
  let blocked: { device: Device; profile: Profile } | undefined;
  for (const profile of profilesOf(call, email)) {
    const client = clientOf(profile);
    const device = devices.visit({
      client,
      email,
      ip: call.request.ip,
      device_id: form['device_id'] ?? '',
      description: form['device_info'] || 'Appareil inconnu',
    });
    if (!device.allowed) blocked ??= { device, profile };
  }
  if (!blocked) return null;

  const { device, profile } = blocked;
  const client = clientOf(profile);
  const accounts = accountsOf(call.common);
  const isAdmin = groupOf(profile) === groups.admin;
  const phone = call.databases[client].one('personne', { id: profile.PersonneId })?.telephone3;
  if (isAdmin && phone && suffix === 'SMS') {
    const code = String(randomInt(100_000, 1_000_000));
    accounts.keepCode(`${email}/${device.id}/${code}`, email, 10);
    call.outbox.send('sms', phone, `Votre code de connexion Tolvanex : ${code}`);
    return { error: 'no_user_allows_from_this_ip_code' };
  }
  if (isAdmin && suffix) {
    if (!accounts.useCode(`${email}/${device.id}/${suffix}`)) return { error: 'otp_error', failed: true };
    devices.decide(client, device.id, true, `${profile.personName} (code SMS)`);
    return null;
  }
  const message = `Une tentative de connexion a été effectuée par ${email} depuis ${device.emplacement}`;
  call.outbox.send('push', client, {
    ...{ action: 'authorization', id: device.id, code: device.code, deviceId: device.device_id, message },
    phones: phonesOf(call.common, administratorsOf(call.databases[client])),
  });
  return {
    error: `no_user_allows_from_this_ip_code_push${isAdmin && phone ? '_adm' : ''}`,
    error_description:
      "Cet appareil n'est pas encore autorisé. Une demande a été envoyée à l'administration : réessayez une fois qu'elle l'aura acceptée.",
  };
}
