import { after } from 'node:test';
import { createBackend } from './backend.ts';
import { signIn as enter, type Visitor } from './visitor.ts';

/** One back-end with its own data for each file of tests. */
export const backend = await createBackend();
after(() => backend.close());

/** Somebody who calls it, signed in with a demonstration account when one is named. */
export const signIn = (account?: string): Promise<Visitor> => enter(backend, account);
