import type { DatabaseSync } from 'node:sqlite';

/** A phone that gets notifications. */
export interface Phone {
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

export function removePhone(common: DatabaseSync, registrationId: string, email: string): void {
  common.exec(table);
  common.prepare('DELETE FROM phone WHERE registrationId = ? AND email = ?').run(registrationId, email);
}

/** Of a deleted account: nothing about a child goes to its phones any more. */
export function removePhones(common: DatabaseSync, email: string): void {
  common.exec(table);
  common.prepare('DELETE FROM phone WHERE email = ?').run(email);
}

/** What the push services need to reach the phones of these accounts. */
export function phonesOf(common: DatabaseSync, emails: readonly string[]): string[] {
  common.exec(table);
  return common
    .prepare('SELECT registrationId FROM phone WHERE email IN (SELECT value FROM json_each(?))')
    .all(JSON.stringify(emails))
    .map(({ registrationId }) => String(registrationId));
}
