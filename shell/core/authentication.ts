/** A profile that the user may choose: one person at one client. */
export interface Authentication {
  readonly privateKey: string;
  readonly personId: string;
  readonly personType: string;
  readonly localeId: string;
  readonly clientId: string;
  /** Separated by commas. */
  readonly roles: string;
  /** Number of the client type, as text; "0" when unknown. */
  readonly clientType: string;
  readonly clientName: string;
  readonly installationName: string;
  readonly personName: string;
  readonly personTypeName: string;
  readonly locked: boolean;
}

type Written = Readonly<Record<string, unknown>>;

/** Reads a profile as the server writes it (`PersonneId`) or as the token's claims give it (`personId`). */
export function convertAuthentication(record: Written): Authentication {
  const text = (...names: string[]) => String(names.map((name) => record[name]).find(Boolean) ?? '');
  return {
    privateKey: text('Key', 'privateKey'),
    personId: text('PersonneId', 'personId'),
    personType: text('PersonneTypeId', 'personType'),
    localeId: text('localeId') || 'fr-CA',
    clientId: text('ClientId', 'clientId'),
    roles: text('Roles', 'roles'),
    clientType: text('ClientType', 'clientType') || '0',
    clientName: text('Label', 'clientName'),
    installationName: text('installationName'),
    personName: text('personName'),
    personTypeName: text('personTypeName'),
    locked: isLocked(record['Locked'] || record['locked']),
  };
}

const isLocked = (flag: unknown): boolean =>
  typeof flag === 'string' ? !['', '0', 'false'].includes(flag.toLowerCase()) : Boolean(flag);

/**
 * The profiles that an access token names: as the server's own list, or else by one claim "Client_" and its key for
 * each, in the order of the claims.
 */
export function profilesOf(claims: Written): Authentication[] {
  const list = claims['AUTHENTICATION_APP'];
  if (typeof list === 'string') return (JSON.parse(list) as Written[]).map(convertAuthentication);
  const keys = Object.keys(claims).flatMap((name) => /^Client_(.+)/.exec(name)?.[1] ?? []);
  return keys.map((key) =>
    convertAuthentication({
      privateKey: key,
      personId: claims[`PersonneId_${key}`],
      personType: claims[`PersonneTypeId_${key}`],
      clientId: claims[`Client_${key}`],
      roles: claims[`PersonneRoles_${key}`],
      locked: claims[`Locked_${key}`],
    }),
  );
}
