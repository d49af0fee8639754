/** Kinds of clients: coordinating office, early-childhood centre, replacement services, home provider, school. */
export type ClientType = 'BC' | 'CPE' | 'SR_CPE' | 'RSG' | 'SR' | 'ECOLE';

/** The database of most coordinating offices. */
export const bureauDatabase = 'M83T65';

/** Databases whose clients are of one kind, whatever their profiles say. */
const databases: readonly (readonly [ClientType, readonly string[]])[] = [
  ['BC', [bureauDatabase, 'P72R18']],
  ['SR', ['W39N7B', 'T47Q2F']],
  ['RSG', ['B61V90', 'R24X07', 'Y8LQWN']],
];

const codes: Partial<Record<string, ClientType>> = { '3': 'ECOLE', '4': 'SR_CPE' };

/** The database's code opens the key of every profile. */
export const databaseOf = (moduleKey: string | null): string | undefined => moduleKey?.split('_')[0];

export function clientTypeOf(moduleKey: string | null, clientType: string | null): ClientType {
  const database = databaseOf(moduleKey);
  const found = databases.find(([, list]) => database && list.includes(database));
  return found?.[0] ?? codes[clientType ?? ''] ?? 'CPE';
}
