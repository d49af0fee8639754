import type { Databases } from '../databases.ts';
import { accountsOf } from './accounts.ts';
import { hashPassword } from './passwords.ts';

const named = ['direction', 'educatrice', 'parent', 'ecole', 'bureau', 'multi'];

/** Accounts for the persons of the demonstration; among the employees some have not confirmed theirs, and some have none. */
export async function addDemoAccounts({ common, databases }: Databases, demoPassword: string): Promise<void> {
  const accounts = accountsOf(common);
  const first = `${named[0]}@demo.example`;
  if (accounts.find(first)) return;
  const password = await hashPassword(demoPassword);
  common.exec('BEGIN');
  for (const name of named) accounts.save(`${name}@demo.example`, { password, active: 1 });
  for (const [i, { usager }] of databases.cpe.all('personne', { personne_type_id: 2 }).entries()) {
    if (usager && i % 7 !== 6 && !accounts.find(usager)) {
      accounts.save(usager, { password, active: i % 4 === 3 ? 0 : 1 });
    }
  }
  common.exec('COMMIT');
}
