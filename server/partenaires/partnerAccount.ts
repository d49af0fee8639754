import type { DatabaseSync } from 'node:sqlite';
import { accountsOf } from '../accounts/accounts.ts';
import { checkPassword } from '../accounts/passwords.ts';
import type { Session } from '../session.ts';

/** The partner services that stand in here know each user by the password of her own account. */
export const isOwnPassword = (common: DatabaseSync, { email }: Session, password: string): Promise<boolean> =>
  checkPassword(password, accountsOf(common).find(email)?.password);
