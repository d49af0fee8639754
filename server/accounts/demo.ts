import { typePersonne } from '../../domain/entities/codes.ts';
import type { Databases } from '../databases.ts';
import { accountsOf } from './accounts.ts';
import { devicesOf } from './devices.ts';
import { hashPassword } from './passwords.ts';

const named = ['direction', 'educatrice', 'parent', 'ecole', 'bureau', 'multi', 'rsg'];

const office = { ip: '198.51.100.20', emplacement: 'Installation des Érables' };
const devices = [
  'Web - Chrome 150 Windows 11',
  'iOS - Phone 14',
  'Android - Pixel 9',
  'Web - Safari 26 iPadOS',
];

/** Accounts for the persons of the demonstration; among the employees some have not confirmed theirs, and some have none. */
export async function addDemoAccounts({ common, databases }: Databases, demoPassword: string): Promise<void> {
  const accounts = accountsOf(common);
  const first = `${named[0]}@demo.example`;
  if (accounts.find(first)) return;
  const password = await hashPassword(demoPassword);
  common.exec('BEGIN');
  for (const name of named) accounts.save(`${name}@demo.example`, { password, active: 1 });
  for (const [i, { usager }] of databases.cpe
    .all('personne', { personne_type_id: typePersonne.employe })
    .entries()) {
    if (usager && i % 7 !== 6 && !accounts.find(usager)) {
      accounts.save(usager, { password, active: i % 4 === 3 ? 0 : 1 });
    }
    if (usager && accounts.find(usager)?.active) {
      devicesOf(common).visit({
        client: 'cpe',
        email: usager,
        ...(i % 3 ? office : { ip: `203.0.113.${i}`, emplacement: 'Québec, domicile' }),
        device_id: `demo-${i}`,
        description: devices[i % devices.length]!,
      });
    }
  }
  common.exec('COMMIT');
}
