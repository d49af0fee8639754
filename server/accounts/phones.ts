import type { DatabaseSync } from 'node:sqlite';
import type { ClientName } from './clients.ts';
import { devicesOf } from './devices.ts';

/** A phone that gets notifications. */
interface Phone {
  readonly registrationId: string;
  readonly deviceId: string;
  readonly provider: string;
  readonly email: string;
}

const table = `CREATE TABLE IF NOT EXISTS phone (registrationId TEXT PRIMARY KEY, deviceId TEXT, provider TEXT, email TEXT)`;

/** A phone belongs to whoever signed in last. */
export function addPhone(common: DatabaseSync, { registrationId, deviceId, provider, email }: Phone): void {
  common.exec(table);
  common
    .prepare('INSERT OR REPLACE INTO phone VALUES (?, ?, ?, ?)')
    .run(registrationId, deviceId, provider, email);
}

/** What the last user's sign-out says late, with her `email`, leaves the phone to the next one. */
export function removePhone(common: DatabaseSync, registrationId: string, email: string | null): void {
  common.exec(table);
  common
    .prepare('DELETE FROM phone WHERE registrationId = ? AND email = ifnull(?, email)')
    .run(registrationId, email);
}

/** What the push services need to reach those phones of these accounts that are signed in, and whose device the client lets in. */
export function phonesOf(common: DatabaseSync, client: ClientName, emails: readonly string[]): string[] {
  common.exec(table);
  const devices = devicesOf(common);
  const phones = common
    .prepare(
      `SELECT p.registrationId, s.id FROM phone p JOIN sign_in s ON s.email = p.email AND s.device_id = p.deviceId
        WHERE s.expires > ? AND p.email IN (SELECT value FROM json_each(?))`,
    )
    .all(Date.now(), JSON.stringify(emails));
  const open = phones.filter(({ id }) => devices.letsIn(String(id), client));
  return [...new Set(open.map(({ registrationId }) => String(registrationId)))];
}
