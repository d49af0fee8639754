/*
 * Fills the common database with demonstration accounts and a history of sign-ins, once. The fixed
 * names get their accounts first, then people found in three client databases; the sign-ins come
 * last, because they are recorded just for accounts that turn out active. The writes share one
 * transaction, and the account of the first fixed name marks the work as done.
 */
import { typePersonne } from '#domain/entities/codes';
import type { Databases } from '../databases.ts';
import { at, day } from '../time.ts';
import { accountsOf, type Accounts } from './accounts.ts';
import type { ClientName } from './clients.ts';
import { application, devicesOf, type Devices } from './devices.ts';
import { hashPassword } from './passwords.ts';

/**
 * The first name is also the mark that `addDemoAccounts` looks for, so a name added later does not
 * reach a database already filled.
 */
const named = ['direction', 'educatrice', 'parent', 'ecole', 'bureau', 'multi', 'rsg'];

const offices = {
  cpe: { ip: '198.51.100.20', emplacement: 'Installation des Érables' },
  ecole: { ip: '198.51.100.40', emplacement: 'Service de garde' },
};
const descriptions = [
  'Web - Chrome 150 Windows 11',
  'iOS - Phone 14',
  'Android - Pixel 9',
  'Web - Safari 26 iPadOS',
];

/** Accounts for the persons of the demonstration; among the staff some have not confirmed theirs, and some have none. */
export async function addDemoAccounts({ common, databases }: Databases, demoPassword: string): Promise<void> {
  const accounts = accountsOf(common);
  if (accounts.find(`${named[0]}@demo.example`)) return;
  // Hashed before BEGIN, so that no await leaves the transaction open to other work on the same
  // connection.
  const password = await hashPassword(demoPassword);
  common.exec('BEGIN');
  for (const name of named) accounts.save(`${name}@demo.example`, { password, active: 1 });
  for (const client of ['cpe', 'ecole', 'bureau'] as const) {
    for (const personne_type_id of [typePersonne.employe, typePersonne.utilisateur]) {
      const people = databases[client].all('personne', { personne_type_id });
      for (const [i, { usager }] of people.entries()) {
        // The index counts skipped people too: 6 and 13 get no account, 3 and 7 an inactive one,
        // and 27, which fits both rules, none.
        if (!usager || i % 7 === 6 || accounts.find(usager)) continue;
        accounts.save(usager, { password, active: i % 4 === 3 ? 0 : 1 });
      }
    }
  }
  for (const client of ['cpe', 'ecole'] as const) {
    const people = databases[client].all('personne', { personne_type_id: typePersonne.employe });
    addSignIns(accounts, devicesOf(common), client, people);
  }
  common.exec('COMMIT');
}

/** From the office and from home, over the last weeks; and two that an administrator has not answered yet. */
function addSignIns(
  accounts: Accounts,
  devices: Devices,
  client: ClientName & keyof typeof offices,
  people: readonly { readonly usager: string | null }[],
): void {
  const active = people.flatMap(({ usager }) => (usager && accounts.find(usager)?.active ? [usager] : []));
  const visit = (email: string, i: number, where: { ip: string; emplacement: string }, daysAgo: number) =>
    devices.visit({
      client,
      email,
      ...where,
      device_id: `demo-${i}`,
      description: descriptions[i % descriptions.length]!,
      time: at(day(-daysAgo), i % 2 ? '06:52' : '00:05'),
    });
  for (const [i, email] of active.entries()) {
    const home = { ip: `203.0.113.${i}`, emplacement: 'Québec, domicile' };
    // Index 1 comes from the office 3 days ago, index 3 from home 9 days ago, and even ones today.
    visit(email, i, i % 3 ? offices[client] : home, i % 2 ? (i * 3) % 40 : 0);
  }
  // Switched on just for the next two visits: their place is not allowed, so they get a code and
  // wait. Switching it off afterwards leaves them waiting.
  devices.enforce(client, application, true);
  for (const [i, email] of active.slice(-2).entries()) {
    visit(email, 100 + i, { ip: '192.0.2.77', emplacement: 'Montréal, café' }, i);
  }
  devices.enforce(client, application, false);
}
