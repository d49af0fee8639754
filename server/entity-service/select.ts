import type { Kind } from '#domain/entities/model';
import { join, quote, Sql, sql } from '../sql.ts';
import type { Relation, Type } from './model.ts';
import { badQuery, type Condition, type Expression, most, type Path } from './odata.ts';
import type { Sight } from './sight.ts';
import { toColumn } from './values.ts';

/** A type as one statement reads it: its alias and the relations already joined to it. */
interface Scope {
  readonly type: Type;
  readonly alias: string;
  readonly near: Map<string, Scope>;
  /** All joins of the scope from which this one was reached. */
  readonly joins: Sql[];
}
interface Term {
  readonly sql: Sql;
  readonly kind: Kind;
}

/** One SELECT in the making. Names are looked up in the model, values are always bound. */
export class Select {
  readonly #root: Scope;
  readonly #sight: Sight;
  #scopes = 0;
  #conditions = 0;

  /** Conditions and projections reach over relations: there too, only what the user may see counts. */
  constructor(type: Type, sight: Sight) {
    this.#sight = sight;
    this.#root = this.#open(type);
  }

  get alias(): string {
    return this.#root.alias;
  }

  /** Complete only when all conditions and orders have been written. */
  get joins(): Sql {
    return join(this.#root.joins, ' ');
  }

  where(condition: Condition): Sql {
    return this.#condition(this.#root, condition);
  }

  column(path: Path): Term {
    return this.#column(this.#root, path);
  }

  order(path: Path, descending: boolean): Sql {
    const { sql: column, kind } = this.#column(this.#root, path);
    const sorted = kind === 'String' ? sql`sortable(${column})` : column;
    return descending ? sql`${sorted} DESC` : sorted;
  }

  #open(type: Type, joins: Sql[] = []): Scope {
    return { type, alias: `t${this.#scopes++}`, near: new Map(), joins };
  }

  #rows({ type, alias }: Scope): Sql {
    return sql`${this.#sight.narrow(type)} ${new Sql(alias)}`;
  }

  #column(scope: Scope, path: Path): Term {
    const name = path.at(-1)!;
    const { type, alias } = this.#follow(scope, path.slice(0, -1));
    const kind = type.fields.get(name);
    return kind ? { sql: nameIn(alias, name), kind } : badQuery(`${type.name} n'a pas de champ « ${name} »`);
  }

  #follow(from: Scope, path: Path): Scope {
    let scope = from;
    for (const name of path) {
      let next = scope.near.get(name);
      if (!next) {
        const relation = relationOf(scope.type, name);
        if (relation.many) badQuery(`« ${name} » est une liste : utiliser any ou all`);
        next = this.#open(relation.to, scope.joins);
        scope.near.set(name, next);
        scope.joins.push(sql`LEFT JOIN ${this.#rows(next)} ON ${meet(relation, scope, next)}`);
      }
      scope = next;
    }
    return scope;
  }

  #condition(scope: Scope, condition: Condition): Sql {
    const inner = (part: Condition) => this.#condition(scope, part);
    if ('and' in condition) return sql`(${join(condition.and.map(inner), ' AND ')})`;
    if ('or' in condition)
      return this.#oneOf(scope, condition.or) ?? sql`(${join(condition.or.map(inner), ' OR ')})`;
    if ('not' in condition) return sql`(${inner(condition.not)}) IS NOT TRUE`;
    if ('some' in condition) {
      const holder = this.#follow(scope, condition.over.slice(0, -1));
      const relation = relationOf(holder.type, condition.over.at(-1)!);
      if (!relation.many) badQuery(`« ${relation.name} » n'est pas une liste`);
      const item = this.#open(relation.to);
      const holds = condition.condition ? this.#condition(item, condition.condition) : sql`TRUE`;
      const rows = sql`SELECT 1 FROM ${this.#rows(item)} ${join(item.joins, ' ')}
        WHERE ${meet(relation, holder, item)}`;
      return condition.some === 'any'
        ? sql`EXISTS (${rows} AND ${holds})`
        : sql`NOT EXISTS (${rows} AND (${holds}) IS NOT TRUE)`;
    }
    if ('call' in condition) return this.#call(scope, condition.call, condition.args).sql;
    return this.#compare(scope, condition.compare, condition.left, condition.right);
  }

  #compare(scope: Scope, operator: string, left: Expression, right: Expression): Sql {
    if (++this.#conditions > most.conditions) badQuery('trop de conditions');
    const kind = kindOf(this.#term(scope, left)) ?? kindOf(this.#term(scope, right)) ?? 'String';
    const [a, b] = [this.#value(scope, left, kind), this.#value(scope, right, kind)];
    const text = kind === 'String' && [...a.values, ...b.values].some((value) => !isAscii(value));
    const sign = new Sql(comparisons[operator]!);
    return text ? sql`fold(${a}) ${sign} fold(${b})` : sql`${a} ${sign} ${b}`;
  }

  /** Clients write "one of these" as a long chain of `or`, which would nest too deep. */
  #oneOf(scope: Scope, parts: readonly Condition[]): Sql | undefined {
    const keys: unknown[] = [];
    let column: Term | undefined;
    let path: string | undefined;
    for (const part of parts) {
      if (!('compare' in part) || part.compare !== 'eq' || !('path' in part.left) || !('value' in part.right))
        return;
      path ??= part.left.path.join('/');
      column ??= this.#column(scope, part.left.path);
      const key = stored(column.kind, part.right.value);
      if (part.left.path.join('/') !== path || key === null || !isAscii(key)) return;
      keys.push(key);
    }
    return column && sql`${column.sql} IN ${keys}`;
  }

  #value(scope: Scope, expression: Expression, kind: Kind): Sql {
    return 'value' in expression
      ? sql`${stored(kind, expression.value)}`
      : this.#term(scope, expression)!.sql;
  }

  /** Nothing for a plain value, which takes the kind of what it is compared with. */
  #term(scope: Scope, expression: Expression): Term | undefined {
    if ('value' in expression) return undefined;
    return 'path' in expression
      ? this.#column(scope, expression.path)
      : this.#call(scope, expression.call, expression.args);
  }

  #call(scope: Scope, name: string, args: readonly Expression[]): Term {
    const [kind, write] = functions.get(name) ?? badQuery(`fonction « ${name} » inconnue`);
    if (args.length !== write.length) badQuery(`« ${name} » attend ${write.length} valeur(s)`);
    const texts = args.map((arg) => ('value' in arg ? sql`${arg.value}` : this.#term(scope, arg)!.sql));
    return { kind, sql: write(...texts) };
  }
}

const comparisons: Record<string, string> = { eq: 'IS', ne: 'IS NOT', gt: '>', ge: '>=', lt: '<', le: '<=' };

const part = (from: number, length: number) => (date: Sql) =>
  sql`CAST(substr(${date}, ${from}, ${length}) AS INTEGER)`;
type Write = (...args: Sql[]) => Sql;
const functions = new Map<string, readonly [kind: Kind, write: Write]>(
  Object.entries({
    startswith: ['Boolean', (text, start) => sql`instr(fold(${text}), fold(${start})) = 1`],
    endswith: ['Boolean', (text, end) => sql`endswith(${text}, ${end})`],
    substringof: ['Boolean', (piece, text) => sql`instr(fold(${text}), fold(${piece})) > 0`],
    tolower: ['String', (text) => sql`fold(${text})`],
    toupper: ['String', (text) => sql`upper(${text})`],
    trim: ['String', (text) => sql`trim(${text})`],
    concat: ['String', (a, b) => sql`${a} || ${b}`],
    length: ['Int32', (text) => sql`length(${text})`],
    indexof: ['Int32', (text, piece) => sql`instr(${text}, ${piece}) - 1`],
    year: ['Int32', part(1, 4)],
    month: ['Int32', part(6, 2)],
    day: ['Int32', part(9, 2)],
    hour: ['Int32', part(12, 2)],
    minute: ['Int32', part(15, 2)],
  }),
);

const kindOf = (term: Term | undefined) => term?.kind;
const nameIn = (alias: string, field: string) => new Sql(`${alias}.${quote(field)}`);
const isAscii = (value: unknown) => typeof value !== 'string' || /^[\x20-\x7f]*$/.test(value);

const meet = (relation: Relation, holder: Scope, item: Scope) =>
  sql`${nameIn(item.alias, relation.target)} = ${nameIn(holder.alias, relation.from)}`;

export const relationOf = (type: Type, name: string): Relation =>
  type.relations.get(name) ?? badQuery(`${type.name} n'a pas de relation « ${name} »`);

function stored(kind: Kind, value: unknown) {
  const column = toColumn(kind, value);
  return column === undefined ? badQuery(`« ${String(value)} » n'est pas une valeur ${kind}`) : column;
}
