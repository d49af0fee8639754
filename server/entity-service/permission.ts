import type { TypeName } from '#domain/entities/index';
import { rightsOf } from '#domain/rights/index';
import type { Grant } from '#domain/rights/model';
import { missingRole } from '../accounts/roles.ts';
import type { Db } from '../db.ts';
import type { SqlValue } from '../sql.ts';
import type { Item } from './bundle.ts';
import { goneAt, named } from './gone.ts';
import { refused } from './refusals.ts';
import type { Sight } from './sight.ts';

type Columns = Readonly<Record<string, SqlValue>>;

/**
 * Whether one row of a bundle is the user's to change: as it stood before the bundle, and as it stands afterwards. A row
 * that is deleted and added again in one bundle is a change of the row that stood there.
 */
export class Permission {
  readonly #db: Db;
  readonly #sight: Sight;
  readonly #item: Item;
  readonly #old: Columns | undefined;
  readonly #before: readonly Grant[];

  /** Before anything is written. */
  constructor(db: Db, sight: Sight, item: Item) {
    this.#db = db;
    this.#sight = sight;
    this.#item = item;
    this.#old = db.columnsByKey(item.type, item.row);
    this.#before = this.#old ? sight.grantsFor(item.type, this.#old) : [];
  }

  /** After everything is written. */
  check(): void {
    const { type, state } = this.#item;
    // What another device has deleted needs no right to be deleted again.
    if (state === 'Deleted' && !this.#old) return;
    const grants = this.#grants();
    const changed = state === 'Deleted' ? [] : this.#changed();
    const closed = changed.find((field) => !grants.some((grant) => grant.covers(field)));
    const isDeletable = grants.some(({ terms }) => !terms.only);
    const isAllowed = state === 'Deleted' ? isDeletable : grants.length && !closed;
    if (isAllowed) return;
    // Nobody has a right on what belongs to a child who is gone: that is what her educator has to know.
    const gone = named(type).map((relation) => goneAt(this.#db, relation, this.#item.row));
    const reason =
      gone.find((text) => text) ??
      this.#sight.elsewhere(type, { ...this.#old, ...this.#item.row }) ??
      missingRole(this.#helping(closed));
    // Where she may add no such row at all, none of its fields is to blame.
    const isToBlame = this.#old || grants.length;
    throw refused(this.#item, (isToBlame && closed) || null, reason);
  }

  /** The roles by which she could do this very thing. */
  #helping(field: string | undefined): number[] {
    const { type, state, row } = this.#item;
    const fits = (grant: Grant) => {
      const { adding, correcting, only } = grant.terms;
      if (state === 'Deleted')
        return !adding && !correcting && !only && this.#sight.isAbout(grant, type, this.#old!, true);
      if (this.#old ? adding : correcting) return false;
      return (!field || grant.covers(field)) && this.#sight.isAbout(grant, type, row);
    };
    const { change } = rightsOf[type.name as TypeName];
    return change.filter(fits).flatMap((grant) => this.#sight.lacking(grant));
  }

  #grants(): readonly Grant[] {
    const { type, state, row } = this.#item;
    const before = this.#before.filter(({ terms }) => !terms.adding);
    const isStanding = ({ terms }: Grant) => !terms.correcting;
    if (state === 'Deleted') return before.filter(isStanding);
    const after = this.#sight.grantsFor(type, row);
    return this.#old ? after.filter((grant) => before.includes(grant)) : after.filter(isStanding);
  }

  /** A new row says nothing by an empty field. */
  #changed(): string[] {
    const { type, row } = this.#item;
    const old = this.#old;
    const fields = Object.keys(row).filter((field) => !type.key.includes(field));
    return fields.filter((field) => (old ? row[field] !== old[field] : !!row[field]));
  }
}
