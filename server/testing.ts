import { after } from 'node:test';
import type { Row } from '#domain/entities/index';
import { accountsOf } from './accounts/accounts.ts';
import type { Api } from './api.ts';
import { createBackend } from './backend.ts';
import { defaultsOf } from './folder.ts';
import { generator } from './seed.ts';
import { signIn as enter, type Visitor } from './visitor.ts';

/** One back-end with its own data for each file of tests. */
export const backend = await createBackend();
after(() => backend.close());

/** Somebody who calls it, signed in with a demonstration account when one is named. */
export const signIn = (account?: string): Promise<Visitor> => enter(backend, account);

/** A call as an `.api.ts` file declares it. */
export interface Declared {
  readonly method: 'get' | 'post' | 'put' | 'delete';
  readonly path: string;
  /** The word by which it says for whom it is, and the roles. */
  readonly word: keyof Api;
  readonly roles: readonly number[];
}

/** All of them: what holds for every call is tried with those that come later, too. */
export async function declaredCalls(): Promise<readonly Declared[]> {
  const calls: Declared[] = [];
  const routes = (word: keyof Api, roles: readonly number[] = []) =>
    Object.fromEntries(
      (['get', 'post', 'put', 'delete'] as const).map((method) => [
        method,
        (path: string) => void calls.push({ method, path, word, roles }),
      ]),
    ) as unknown as Api['open'] & Api['everyone'];
  for (const { value } of await defaultsOf<(app: Api) => void>('**/*.api.ts')) {
    value({
      for: (...roles) => routes('for', roles),
      forHomes: (...roles) => routes('forHomes', roles),
      forFamilies: (...roles) => routes('forFamilies', roles),
      everyEmployee: routes('everyEmployee'),
      everyone: routes('everyone'),
      open: routes('open'),
    });
  }
  return calls;
}

let hired = 0;

/** A new employee of the childcare centre who holds these roles and no others. */
export async function hire(
  roles: readonly number[],
  more: Partial<Row<'personne'>> = {},
): Promise<{ readonly id: string; readonly visitor: Visitor }> {
  const { cpe } = backend.databases;
  const accounts = accountsOf(backend.common);
  const name = `nouvelle${++hired}`;
  const usager = `${name}@demo.example`;
  const { id: installation_id } = cpe.all('installation')[0]!;
  const id = cpe.save('personne', {
    id: name,
    nom: 'Nouvelle',
    prenom: name,
    usager,
    installation_id,
    personne_type_id: 2,
    statut: 208,
    ...more,
  }).id!;
  cpe.save('educatrice_installation', { personne_id: id, installation_id });
  for (const role_id of roles) cpe.save('role_personne', { role_id, personne_id: id });
  const { password } = accounts.find('direction@demo.example')!;
  accounts.save(usager, { password, active: 1 });
  return { id, visitor: await signIn(name) };
}

/**
 * Tries random orders of steps, the same ones at each start, and tells of one that breaks something the steps without which
 * it would not.
 */
export async function inAnyOrder<S>(
  runs: number,
  stepOf: (pick: <T>(list: readonly T[]) => T) => S,
  holds: (steps: readonly S[]) => Promise<void>,
): Promise<void> {
  const random = generator(1);
  const pick = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)]!;
  const failureOf = (steps: readonly S[]) =>
    holds(steps).then(
      () => null,
      (cause: unknown) => ({ cause }),
    );
  for (let run = 0; run < runs; run++) {
    let steps = Array.from({ length: 10 }, () => stepOf(pick));
    let failure = await failureOf(steps);
    for (let i = 0; failure && i < steps.length;) {
      const fewer = steps.toSpliced(i, 1);
      const again = await failureOf(fewer);
      if (again) [steps, failure] = [fewer, again];
      else i++;
    }
    if (failure) throw new Error(`After ${JSON.stringify(steps)}: ${failure.cause}`, failure);
  }
}
