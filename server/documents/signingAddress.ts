import { accountsOf } from '../accounts/accounts.ts';
import { type ClientName, clientNames } from '../accounts/clients.ts';
import { type Call, check, type OpenCall } from '../api.ts';

/** Days for which a link in an e-mail can be used. */
export const lifetime = 30;
/** An employee opens the page for a parent who is with her: on the next day it is too old. */
const lifetimeBeside = 1;

interface ToSign {
  readonly client: ClientName;
  readonly documentId: number;
  /** Who was asked. */
  readonly parentId?: string | null;
  /** The address that she had then: it may have been somebody else's. */
  readonly courriel?: string;
  /** The employee on whose device she signs: the child's history names her. */
  readonly witness?: string | null;
}

/** The page on which a document is read and signed: whoever has the address may do so. */
export function signingAddress(
  { address, common, user }: Pick<Call, 'address' | 'common' | 'user'>,
  asked: Omit<ToSign, 'client'>,
): string {
  const days = asked.witness ? lifetimeBeside : lifetime;
  const exp = Math.floor(Date.now() / 1000) + days * 86_400;
  const aSigner: ToSign = { client: user.client, ...asked };
  const key = accountsOf(common).signer.sign({ aSigner, exp });
  return `${address}/signature?cle=${key}`;
}

/** What an address stands for; nothing when it is too old or was made up. */
export function toSign({ common, query }: OpenCall): ToSign | undefined {
  const { cle } = check(query, { cle: 'text?' });
  const found = accountsOf(common).signer.read(cle ?? '')?.['aSigner'] as ToSign | undefined;
  return found && clientNames.includes(found.client) ? found : undefined;
}
