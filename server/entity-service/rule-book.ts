import type { TypeName } from '#domain/entities/index';
import type { Change, Db } from '../db.ts';
import { Refusal } from '../errors.ts';
import type { Asked, Meanwhile, Rules, Saved } from '../rules.ts';
import type { Sql, SqlValue } from '../sql.ts';

type SavedRule = (saved: Saved<TypeName>) => void;
type HoldingRule = (meanwhile: Meanwhile<TypeName>) => readonly object[];
type AskedRule = (asked: Asked) => Sql | object[] | undefined;

/** A rule's refusal, with the row that it is about. */
export class RefusedRow extends Refusal {
  readonly change: Change;
  readonly field: string | null;

  constructor(message: string, change: Change, field: string | null) {
    super(400, message);
    this.change = change;
    this.field = field;
  }
}

/** The rules of all areas. */
export class RuleBook implements Rules {
  readonly views = new Map<TypeName, string>();
  readonly #changing = new Map<string, (db: Db, id: number) => void>();
  readonly #holding = new Map<string, HoldingRule>();
  readonly #saved = new Map<string, SavedRule[]>();
  readonly #asked = new Map<string, AskedRule>();

  saved<T extends TypeName>(type: T, rule: (saved: Saved<T>) => void): void {
    this.#saved.set(type, [...(this.#saved.get(type) ?? []), rule as unknown as SavedRule]);
  }

  changing(type: TypeName, store: (db: Db, id: number) => void): void {
    this.#changing.set(type, store);
  }

  holds<T extends TypeName>(type: T, rule: (meanwhile: Meanwhile<T>) => readonly object[]): void {
    this.#holding.set(type, rule as unknown as HoldingRule);
  }

  asked(resource: string, rule: AskedRule): void {
    const name = resource.toLowerCase();
    if (this.#asked.has(name)) throw new Error(`Two rules say which rows of ${resource} are given`);
    this.#asked.set(name, rule);
  }

  view(type: TypeName, select: string): void {
    this.views.set(type, select);
  }

  ruleFor(resource: string): AskedRule | undefined {
    return this.#asked.get(resource.toLowerCase());
  }

  prepare(db: Db, type: TypeName, id: SqlValue): void {
    this.#changing.get(type)?.(db, Number(id));
  }

  heldOver(type: TypeName, meanwhile: Meanwhile<TypeName>): readonly object[] {
    return this.#holding.get(type)?.(meanwhile) ?? [];
  }

  apply(change: Change, context: Omit<Saved<TypeName>, keyof Change | 'refuse'>): void {
    const refuse = (message: string, field?: string): never => {
      throw new RefusedRow(message, change, field ?? null);
    };
    for (const rule of this.#saved.get(change.type) ?? []) rule({ ...change, ...context, refuse });
  }
}
