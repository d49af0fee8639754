import { droit, typePersonne } from '#domain/entities/codes';
import type { Row, TypeName } from '#domain/entities/index';
import { estIci } from '#domain/rules/arriveeDepart';
import type { Change, Db, State } from '../db.ts';
import { typeNamed } from '../entity-service/model.ts';
import { Sight } from '../entity-service/sight.ts';
import { isParent, type ClientName, type Session } from '../session.ts';
import { day, localTime, now } from '../time.ts';
import type { Hub } from './hub-server.ts';

/** Kinds of change on the attendance screen, and the field that tells the day they are about. */
const kinds: { readonly [T in TypeName]?: readonly [number: number, date: keyof Row<T>] } = {
  presence_debuts: [0, 'date'],
  presence_fins: [10, 'date'],
  horaire: [20, 'start_time'],
  presence_lieu: [40, 'date'],
  presence_arrivee_depart: [50, 'date'],
  presence_arrivee_depart_notification: [60, 'date_read'],
};
const states: Record<State, number> = { Added: 1, Modified: 2, Deleted: 3 };

/** The day is another one, and screens load it anew: they are told no more than that. */
const newDay = 70;
/** What the day takes from rows of which nothing else is told. */
const ofTheDay: { readonly [T in TypeName]?: (row: Row<T>) => unknown } = {
  ferie: ({ date_ferie }) => date_ferie === day(),
  allergie_personne: (row) => JSON.stringify(row),
  // Who has a card, and where.
  personne: (row) =>
    (row.personne_type_id === typePersonne.enfant || row.personne_type_id === typePersonne.employe) &&
    estIci(row, day()) &&
    `${row.installation_id} ${row.mf_id}`,
};

interface RefreshMessage {
  readonly presence_refresh_message_type_id: number;
  readonly json_data: string;
  readonly personne_id: string | null;
  readonly service_id: number | null;
}

/** What other devices must hear of a saved row: changes of today's attendance. */
function messageOf(change: Change): RefreshMessage | undefined {
  const { type, state, row } = change;
  const entity = row as Partial<Row<'horaire'>> & Record<string, unknown>;
  const message = (kind: number, Entity: object): RefreshMessage => ({
    presence_refresh_message_type_id: kind + states[state],
    json_data: JSON.stringify({ Entity }),
    personne_id: (type === 'personne' ? (row as Row<'personne'>).id : entity.personne_id) ?? null,
    service_id: entity.service_id ?? null,
  });
  if (isNewDay(change)) return message(newDay, { id: 0 });
  const [number, date] = kinds[type] ?? [];
  if (number === undefined || String(entity[date!]).slice(0, 10) !== now().slice(0, 10)) return undefined;
  return message(number, entity);
}

function isNewDay({ type, state, row, old }: Change): boolean {
  const read = ofTheDay[type] as ((row: Change['row']) => unknown) | undefined;
  const before = old && read?.(old);
  const after = state !== 'Deleted' && read?.(row);
  return (before || null) !== (after || null);
}

export interface Envelope {
  /** With it a device asks for what came later. */
  readonly lastPresenceRefreshId: number;
  readonly listPresenceRefreshMessages: readonly RefreshMessage[];
}

/** Keeps the messages in the same transaction as their rows, so that a device can catch up after any cut. */
export function recordChanges(db: Db, changes: readonly Change[]): Envelope | undefined {
  const messages = changes.map(messageOf).filter((message) => message !== undefined);
  if (!messages.length) return undefined;
  const insert = db.prepare('INSERT INTO _presence_refresh (date, message) VALUES (?, ?)');
  const ids = messages.map((message) => insert.run(now(), JSON.stringify(message)).lastInsertRowid);
  return { lastPresenceRefreshId: Number(ids.at(-1)), listPresenceRefreshMessages: messages };
}

const typeOf = ({ presence_refresh_message_type_id: id }: RefreshMessage) =>
  typeNamed(Object.entries(kinds).find(([, [number]]) => number === id - (id % 10))![0]);

/** What she would read of these rows if she asked for them. Parents hear of their own children in another way. */
export function heardBy(
  db: Db,
  user: Session,
  messages: readonly RefreshMessage[],
): readonly RefreshMessage[] {
  if (isParent(user)) return [];
  const sight = new Sight(db, user);
  return messages.flatMap((message) => {
    const { presence_refresh_message_type_id: kind, personne_id } = message;
    if (kind >= newDay) return !personne_id || sight.includes('personne', personne_id) ? message : [];
    const { Entity: row } = JSON.parse(message.json_data) as { Entity: Record<string, unknown> };
    const seen = sight.look(typeOf(message), row);
    if (!seen) return [];
    const Entity = Object.fromEntries(
      Object.entries(row).map(([field, value]) => [field, seen[field] === null ? null : value]),
    );
    return { ...message, json_data: JSON.stringify({ Entity }) };
  });
}

/** A screen loads its rows first and connects then: what was saved in between is told again. */
const overlap = 5 * 60_000;

export const presenceHub = (databases: Readonly<Record<ClientName, Db>>): Hub => ({
  name: 'PresenceHub',
  onRequest: true,
  methods: {
    StartFromID: {
      roles: [droit.presences, droit.presencesEmployes],
      homes: true,
      run({ user, call, listen }, lastId) {
        const db = databases[user.client];
        const from = Number(lastId);
        const since = localTime(new Date(Date.now() - overlap));
        const missed = db
          .prepare('SELECT id, message FROM _presence_refresh WHERE id > ? AND date >= ? ORDER BY id')
          .all(from, from >= 0 ? '' : since);
        const envelope: Envelope = {
          lastPresenceRefreshId: Number(missed.at(-1)?.['id'] ?? Math.max(from, 0)),
          listPresenceRefreshMessages: heardBy(
            db,
            user,
            missed.map((row) => JSON.parse(String(row['message'])) as RefreshMessage),
          ),
        };
        call('PresenceRefreshMessage', envelope);
        listen();
      },
    },
  },
});
