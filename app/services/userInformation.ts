import type { Database } from './database.ts';

export interface Installation {
  readonly id: number;
  readonly nom: string | null;
  readonly ville: string | null;
  readonly weekend?: boolean;
}

/** What the server says of the signed-in user. */
interface UserInformation {
  /** null: no role at all. */
  readonly roles: readonly string[] | null;
  readonly installations: readonly Installation[];
  /** The one that the user works in now. */
  readonly installation: Installation | null;
  readonly userId: string | null;
  /** The user's home daycare, when the user is a provider. */
  readonly mfId: string | null;
  /** The user belongs to the staff of the system's maker. */
  readonly isTolvanex: boolean;
}

export const nobody: UserInformation = {
  roles: [],
  installations: [],
  installation: null,
  userId: null,
  mfId: null,
  isTolvanex: false,
};

/** `get` asks the server for one path below `api/`. */
type Get = <T>(path: string) => Promise<T>;

export async function loadRoles(get: Get): Promise<UserInformation['roles']> {
  const roles = await get<{ id: string }[] | null>('Account/Roles');
  return roles?.length ? roles.map(({ id }) => id) : null;
}

export async function loadInstallations(get: Get): Promise<Installation[]> {
  type Answer = { id: number; name: string | null; ville: string | null; weekend: boolean }[] | null;
  const rows = await get<Answer>('Account/Installations');
  return (rows ?? []).map(({ id, name, ville, weekend }) => ({ id, nom: name, ville, weekend }));
}

export async function loadUserOption(
  get: Get,
): Promise<Pick<UserInformation, 'installation' | 'userId' | 'mfId'>> {
  const { id, nom, ville, personneId, mfId } = await get<
    Installation & { personneId?: string | null; mfId?: string | null }
  >('Account/userOption');
  return { installation: id ? { id, nom, ville } : null, userId: personneId ?? null, mfId: mfId ?? null };
}

/** Keeps what work without a connection needs of the user. False: the device could not keep all of it. */
export async function storeUserInformation(database: Database, user: UserInformation): Promise<boolean> {
  const stored = {
    installations: JSON.stringify(user.installations),
    roles: user.roles?.join(','),
    installationId: user.installation?.id,
    installationNom: user.installation?.nom,
    installationVille: user.installation?.ville,
    userId: user.userId,
    mdId: user.mfId,
  };
  const written = await Promise.all(
    Object.entries(stored).map(([key, value]) => database.writeToStorage(key, value ?? '', true)),
  );
  return !written.includes(false);
}

/** What the last session stored; what is missing or damaged counts as absent. */
export async function restoreUserInformation(database: Database): Promise<UserInformation> {
  const read = async (key: string) => (await database.readParams(key)) || null;
  const id = await read('installationId');
  return {
    installations: parsed(await read('installations')),
    roles: (await read('roles'))?.split(',') ?? null,
    installation: id
      ? { id: Number(id), nom: await read('installationNom'), ville: await read('installationVille') }
      : null,
    userId: await read('userId'),
    mfId: await read('mdId'),
    isTolvanex: false,
  };
}

function parsed(text: string | null): Installation[] {
  try {
    const list: unknown = JSON.parse(text ?? '[]');
    return Array.isArray(list) ? list : [];
  } catch {
    return [];
  }
}
