/** What the attendance hub tells: changes of rows, in the order in which the server saved them. */
export interface Envelope {
  /** With it a device asks, after a cut, for what came later. */
  readonly lastPresenceRefreshId: number;
  readonly listPresenceRefreshMessages: readonly PresenceRefreshMessage[];
}

export interface PresenceRefreshMessage {
  /** Ten for each type of row; the last digit says whether it was added, changed or deleted. */
  readonly presence_refresh_message_type_id: number;
  /** `{"Entity": row}`, in which texts may stand raw between marks. */
  readonly json_data: string;
}

const types = {
  0: 'presence_debuts',
  1: 'presence_fins',
  2: 'horaire',
  4: 'presence_lieu',
  5: 'presence_arrivee_depart',
  6: 'presence_arrivee_depart_notification',
  7: 'jour',
} as const;
const [added, deleted] = [1, 3];

export interface Changement {
  readonly type: (typeof types)[keyof typeof types];
  readonly isDeleted: boolean;
  /** The row as the server has it; the fields that are read here, and others. */
  readonly row: {
    readonly id: number;
    readonly personne_id?: string | null;
    readonly service_id?: number | null;
    readonly installation_id?: number | null;
    readonly fin?: string | null;
  };
}

/** Nothing for a message of an unknown kind, or one that can't be read. */
export function changementOf(message: PresenceRefreshMessage): Changement | undefined {
  const kind = message.presence_refresh_message_type_id;
  const type = types[Math.floor(kind / 10) as keyof typeof types];
  const state = kind % 10;
  if (!type || state < added || state > deleted) return undefined;
  const { Entity: row } = (tryParseJSON(convertTextInJson(message.json_data)) || {}) as { Entity?: unknown };
  if (!row || typeof (row as Changement['row']).id !== 'number') return undefined;
  return { type, isDeleted: state === deleted, row: row as Changement['row'] };
}

/** Between two marks stands raw text, whose quotation marks belong to the pieces around it. */
export const convertTextInJson = (text: string): string =>
  text
    .split('¥¥TEXT¥¥')
    .map((piece, i) => (i % 2 ? JSON.stringify(piece).slice(1, -1) : piece))
    .join('');

/** Times stay texts: the entity cache knows which fields hold one, and reads them as local. */
export function tryParseJSON(text: string): object | false {
  try {
    const value: unknown = JSON.parse(text);
    if (value && typeof value === 'object') return value;
  } catch (error) {
    console.error(error);
  }
  return false;
}
