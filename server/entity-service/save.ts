import { namespace, type TypeName } from '#domain/entities/index';
import type { Change, Db, State } from '../db.ts';
import type { Refusal } from '../errors.ts';
import type { Session } from '../session.ts';
import type { SqlValue } from '../sql.ts';
import { now } from '../time.ts';
import { asAnswer, type Node } from './answer.ts';
import { readBundle, type Item } from './bundle.ts';
import { asChangeOf, changedMeanwhile, twinsOf } from './meanwhile.ts';
import type { Type } from './model.ts';
import { Permission } from './permission.ts';
import {
  type Meanwhile,
  refused,
  refusedAsChanged,
  refusedAsDeleted,
  refusedAsWrong,
  refusedSave,
} from './refusals.ts';
import { RefusedRow } from './rule-book.ts';
import { Sight } from './sight.ts';
import { wrongFields, wrongUnseen } from './wrong.ts';

type Columns = Readonly<Record<string, SqlValue>>;

interface KeyMapping {
  readonly EntityTypeName: string;
  readonly TempValue: SqlValue;
  readonly RealValue: number;
}

/** Writes a bundle whole or not at all. A bundle that comes again under its tag gets its first answer. */
export function save(db: Db, bundle: unknown, user: Session): string {
  const { items: sent, tag } = readBundle(bundle);
  return db.atomic(() => {
    const known = tag && db.prepare('SELECT answer FROM _saved WHERE tag = ?').get(tag);
    if (known) return again(db, String(known['answer']), sent);
    const twins = twinsIn(db, sent);
    const KeyMappings = giveKeys(db, sent, twins);
    const items = sent.map((item) => (twins.has(item) ? asChangeOf(twins.get(item)!, item) : item));
    for (const { type, state, row } of items)
      if (state === 'Modified') db.beforeChange(type.name as TypeName, row['id'] ?? null);
    const sight = new Sight(db, user);
    const permissions = items.map((item) => new Permission(db, sight, item));
    const changed = items.flatMap((item) => changedMeanwhile(sight, item));
    // Deletions go first: a row may be replaced by a new one with the same key.
    const isSplit = ({ type, state, row }: Item) =>
      type.splitOnce && state === 'Deleted' && !db.columnsByKey(type, row);
    const split = items.some(({ state }) => state === 'Added') && items.find(isSplit);
    if (split) throw refused(split, null, "Quelqu'un d'autre vient de le faire. Actualisez la page.");
    const missing = items
      .toSorted((a, b) => order[a.state] - order[b.state])
      .filter((item) => !write(db, item));
    if (missing.length) throw refusedAsDeleted(missing);
    for (const permission of permissions) permission.check();
    const open = withoutHeld(db, changed);
    if (open.length) throw refusedAsChanged(open);
    refuseWrong(db, sight, items);
    try {
      db.settle();
    } catch (error) {
      throw error instanceof RefusedRow ? refusedByRule(items, error) : error;
    }
    const Entities = asAnswer(items.map((item) => asSaved(sight, item)));
    const Notices = db.notices.size ? [...db.notices] : undefined;
    const answer = JSON.stringify({ Entities, KeyMappings, Errors: null, Notices });
    if (tag) db.prepare('INSERT INTO _saved (tag, date, answer) VALUES (?, ?, ?)').run(tag, now(), answer);
    return answer;
  }, user);
}

/**
 * The first answer got lost, and what it told its user with it. Rows that came as text had other temporary keys: who
 * sends them again as entities only learns that they are there.
 */
function again(db: Db, answer: string, sent: readonly Item[]): string {
  const first = JSON.parse(answer) as { Notices?: readonly string[]; KeyMappings: readonly KeyMapping[] };
  const { Notices = [], KeyMappings } = first;
  for (const notice of Notices) db.notices.add(notice);
  const isSent = ({ EntityTypeName, TempValue }: KeyMapping) =>
    sent.some(
      ({ type, row }) => EntityTypeName === `${namespace}.${type.name}` && row[type.key[0]!] === TempValue,
    );
  return JSON.stringify(
    KeyMappings.every(isSent)
      ? { ...first, IsRepeated: true }
      : { Entities: [], KeyMappings: [], Errors: null },
  );
}

const order: Record<State, number> = { Deleted: 0, Modified: 1, Added: 2 };

/** Of new rows, those that another person has added first. */
function twinsIn(db: Db, items: readonly Item[]): Map<Item, Columns> {
  const isReplaced = ({ type }: Item, twin: Columns) =>
    items.some(
      (other) =>
        other.state === 'Deleted' &&
        other.type === type &&
        type.key.every((key) => other.row[key] === twin[key]),
    );
  /** Where there is one row for each key, it is the one that has this key. */
  const ownerOf = ({ type, row }: Item) =>
    type.unique.includes(type.key[0]!) ? db.columnsByKey(type, row) : undefined;
  return new Map(
    items
      .filter(({ state }) => state === 'Added')
      .flatMap((item) => {
        const twin = twinsOf(db, item.type, item.row).find((row) => !isReplaced(item, row)) ?? ownerOf(item);
        return twin ? [[item, twin] as const] : [];
      }),
  );
}

/** Replaces the temporary keys of new rows, and every mention of them in the bundle. */
function giveKeys(db: Db, items: readonly Item[], twins: ReadonlyMap<Item, Columns>): KeyMapping[] {
  const given = new Map<string, number>();
  const next = new Map<Type, number>();
  const mentioned = ({ type, row }: Item, field: string) =>
    given.get(`${type.references.get(field)?.name}/${row[field]}`);

  const isNew = ({ type, state, row }: Item) =>
    state === 'Added' && type.numbered && Number(row[type.key[0]!]) < 0;
  const fresh = items.filter(isNew);
  const odd = items.find(
    (item) =>
      item.state === 'Added' &&
      !isNew(item) &&
      !db.computed.has(item.type.name) &&
      !db.columnsByKey(item.type, item.row) &&
      db.isNobodys(item.type, item.row),
  );
  if (odd) throw refused(odd, null, 'Le numéro de cet ajout est invalide.');
  // A row that shares the key of another takes it over from there.
  const sharesKey = ({ type }: Item) => type.references.has(type.key[0]!);
  for (const item of [...fresh.filter((item) => !sharesKey(item)), ...fresh.filter(sharesKey)]) {
    const { type, row } = item;
    const field = type.key[0]!;
    let key = (twins.get(item)?.[field] as number | undefined) ?? mentioned(item, field);
    if (key === undefined) {
      key = next.get(type) ?? db.nextKey(type.name as TypeName);
      next.set(type, key + 1);
    }
    given.set(`${type.name}/${row[field]}`, key);
  }
  const mappings = fresh.map(({ type, row }) => {
    const TempValue = row[type.key[0]!]!;
    return {
      EntityTypeName: `${namespace}.${type.name}`,
      TempValue,
      RealValue: given.get(`${type.name}/${TempValue}`)!,
    };
  });
  for (const item of items) {
    const own = isNew(item) ? given.get(`${item.type.name}/${item.row[item.type.key[0]!]}`) : undefined;
    for (const field of item.type.references.keys()) {
      const key = mentioned(item, field);
      if (key !== undefined) item.row[field] = key;
      else if (item.state !== 'Deleted' && !item.type.key.includes(field) && Number(item.row[field]) < 0)
        throw refused(item, field, "Ce qui est choisi ici n'est pas encore enregistré.");
    }
    if (own !== undefined) item.row[item.type.key[0]!] = own;
  }
  return mappings;
}

/** False: somebody else has deleted what this changes. */
function write(db: Db, item: Item): boolean {
  const name = item.type.name as TypeName;
  // Without a connection, applications keep lists of the server up to date by themselves.
  if (db.computed.has(name)) return true;
  if (item.state === 'Added' && db.byKey(name, item.row)) {
    // Two people who tick the same box at once both get what they want.
    if (isStored(db, item)) return true;
    throw refused(item, null, 'Cet enregistrement existe déjà.');
  }
  const done = db.write(name, item.state, item.row);
  // What another device has deleted already needs no second deletion.
  return !!done || item.state !== 'Modified';
}

function isStored(db: Db, { type, row }: Item): boolean {
  const stored = db.columnsByKey(type, row)!;
  return Object.keys(stored).every((field) => stored[field] === (row[field] ?? null));
}

/** What others have written, and this save must not write over. */
function withoutHeld(db: Db, changed: readonly Meanwhile[]): Meanwhile[] {
  return [...Map.groupBy(changed, ({ item }) => item.type)].flatMap(([{ name, key }, own]) => {
    const rows = own.map(({ item: { row }, field, stored }) => ({
      ...Object.fromEntries(key.map((part) => [part, row[part]])),
      [field]: stored,
    }));
    const held = db.heldOver(name as TypeName, rows);
    return own.filter((_, i) => !held.includes(rows[i]!));
  });
}

/** What is hidden from her in a query isn't told by the answer to a save either. */
function asSaved(sight: Sight, { type, row }: Item): Node {
  return { type, row: sight.read(type, row) ?? row, links: undefined };
}

function refuseWrong(db: Db, sight: Sight, items: readonly Item[]): void {
  const wrong = db.changes.flatMap((change) => {
    const fields = wrongFields(db, change);
    // To look among thousands of rows for each of them would hold up everybody else.
    const item = fields.length ? itemOf(items, change) : undefined;
    return item ? [{ item, change, fields }] : [];
  });
  if (!wrong.length) return;
  const unseen = wrong.flatMap(({ item, change }) => wrongUnseen(db, sight, item, change));
  if (unseen.length) throw refusedAsChanged(unseen);
  throw refusedAsWrong(
    wrong.flatMap(({ item, fields }) => fields.map(([field, message]) => ({ item, field, message }))),
  );
}

const itemOf = (items: readonly Item[], change: Change): Item | undefined =>
  items.find(
    ({ type, row }) =>
      type.name === change.type && type.key.every((key) => row[key] === (change.row as Columns)[key]),
  );

function refusedByRule(items: readonly Item[], { change, field, message }: RefusedRow): Refusal {
  const item = itemOf(items, change);
  return item ? refused(item, field, message) : refusedSave(message);
}
