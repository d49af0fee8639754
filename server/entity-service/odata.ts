import { Refusal } from '../errors.ts';

/** `famille/nom` as ['famille', 'nom']. */
export type Path = readonly string[];

export type Expression =
  | { readonly path: Path }
  | { readonly value: string | number | boolean | null }
  | { readonly call: string; readonly args: readonly Expression[] };

export type Condition =
  | { readonly and: readonly Condition[] }
  | { readonly or: readonly Condition[] }
  | { readonly not: Condition }
  | { readonly some: 'any' | 'all'; readonly over: Path; readonly condition: Condition | null }
  | { readonly compare: string; readonly left: Expression; readonly right: Expression }
  | { readonly call: string; readonly args: readonly Expression[] };

export interface Query {
  readonly filter?: Condition;
  readonly order: readonly { readonly path: Path; readonly descending: boolean }[];
  readonly expand: readonly Path[];
  readonly select: readonly Path[];
  readonly skip: number;
  readonly top?: number;
  readonly count: boolean;
  /** Everything that is no OData option, for the rules of the resource. */
  readonly parameters: Readonly<Record<string, string | readonly string[]>>;
}

export const badQuery = (problem: string): never => {
  throw new Refusal(400, `Requête invalide : ${problem}.`);
};

/** Enough for the keys of a few thousand rows. */
const longestFilter = 500_000;
/**
 * What reads every row for itself: one query holds up everybody else, in all houses. The applications send one search,
 * and expand three relations and what is next to them; keys that are compared may be as many as a big house has.
 */
export const most = { conditions: 30, searches: 10, expanded: 4, steps: 2, orders: 5 };

/** Reads the options of a query from its address, or from a form when the address would be too long. */
export function parseQuery(options: Iterable<readonly [string, string]>): Query {
  const given = new Map<string, string>();
  // Senders choose these names: none of them may be one that every object has.
  const parameters = Object.create(null) as Record<string, string | string[]>;
  for (const [name, value] of options) {
    const item = /^([^[]+)\[\d*\]$/.exec(name);
    if (name.startsWith('$')) given.set(name.toLowerCase(), value);
    else if (item) parameters[item[1]!] = [...(parameters[item[1]!] ?? []), value];
    else parameters[name] = value;
  }
  const take = (name: string) => {
    const value = given.get(name);
    given.delete(name);
    return value || undefined;
  };
  // What is named twice counts once: a picture would be read as often as it is named.
  const list = (name: string) => [
    ...new Set(
      take(name)
        ?.split(',')
        .map((path) => path.trim()),
    ),
  ];
  const number = (name: string) => {
    const value = take(name);
    return value === undefined || /^\d{1,9}$/.test(value)
      ? value && Number(value)
      : badQuery(`${name}=${value}`);
  };

  const filter = take('$filter');
  if (filter && filter.length > longestFilter) badQuery('$filter trop long');
  const expand = list('$expand').map(pathOf);
  if (expand.length > most.expanded || expand.some((path) => path.length > most.steps))
    badQuery('$expand trop long');
  const order = list('$orderby').map(orderOf);
  if (order.length > most.orders) badQuery('$orderby trop long');
  const query: Query = {
    ...(filter && { filter: new Filter(filter).parse() }),
    order,
    expand,
    select: list('$select').map(pathOf),
    skip: Number(number('$skip') ?? 0),
    top: number('$top') as number | undefined,
    count: take('$inlinecount') === 'allpages',
    parameters,
  };
  for (const name of given.keys()) badQuery(`option ${name} inconnue`);
  return query;
}

const pathOf = (text: string): Path => text.split(/[/.]/);

function orderOf(text: string) {
  const [path, direction = 'asc', ...rest] = text.split(/\s+/);
  if (rest.length || !/^(asc|desc)$/i.test(direction)) badQuery(`$orderby=${text}`);
  return { path: pathOf(path!), descending: direction.toLowerCase() === 'desc' };
}

const comparisons = new Set(['eq', 'ne', 'gt', 'ge', 'lt', 'le']);
const token =
  /\s*((?:datetimeoffset|datetime|guid|time)?'(?:[^']|'')*'|-?\d+(?:\.\d+)?(?:e[+-]?\d+)?[mdfl]?(?![\p{L}\d_-])|[\p{L}_][\p{L}\d_/]*|[(),:]|\d+|\S)/giuy;

/** The part of `$filter` that entity clients write: comparisons, functions, and, or, not, any, all. */
class Filter {
  readonly #tokens: readonly string[];
  readonly #variables = new Set<string>();
  #at = 0;
  #depth = 0;
  #searches = 0;
  #isInList = false;

  constructor(text: string) {
    this.#tokens = Array.from(text.trim().matchAll(token), (match) => match[1]!);
  }

  parse(): Condition {
    const condition = this.#or();
    return this.#at < this.#tokens.length ? badQuery(`« ${this.#tokens[this.#at]} » inattendu`) : condition;
  }

  #next(): string {
    return this.#tokens[this.#at++] ?? badQuery('$filter incomplet');
  }

  #skip(text: string): boolean {
    const found = this.#tokens[this.#at] === text;
    if (found) this.#at++;
    return found;
  }

  #need(text: string) {
    if (!this.#skip(text)) badQuery(`« ${text} » attendu avant « ${this.#tokens[this.#at] ?? 'la fin'} »`);
  }

  #or(): Condition {
    const parts = [this.#and()];
    while (this.#skip('or')) parts.push(this.#and());
    return parts.length > 1 ? { or: parts } : parts[0]!;
  }

  #and(): Condition {
    const parts = [this.#single()];
    while (this.#skip('and')) parts.push(this.#single());
    return parts.length > 1 ? { and: parts } : parts[0]!;
  }

  #deeper<T>(read: () => T): T {
    if (++this.#depth > 100) badQuery('$filter trop imbriqué');
    try {
      return read();
    } finally {
      this.#depth--;
    }
  }

  #single(): Condition {
    return this.#deeper(() => {
      if (this.#skip('not')) return { not: this.#single() };
      if (this.#skip('(')) {
        const inner = this.#or();
        this.#need(')');
        return inner;
      }
      return this.#collection() ?? this.#comparison();
    });
  }

  #search() {
    if (++this.#searches > most.searches) badQuery('trop de conditions');
  }

  /** `contrats/any(x1: x1/heures gt 48)`; the variable only repeats where the path begins. */
  #collection(): Condition | undefined {
    const [, path, some] = /^(.+)\/(any|all)$/.exec(this.#tokens[this.#at] ?? '') ?? [];
    if (!path || this.#tokens[this.#at + 1] !== '(') return undefined;
    if (this.#isInList) badQuery(`« ${some} » dans une autre liste`);
    this.#search();
    this.#isInList = true;
    this.#at += 2;
    const over = this.#path(path);
    // Behind another row stands the same list for many rows, and each of them would read it anew.
    if (over.length > 1) badQuery(`« ${some} » derrière une autre ligne : ${path}`);
    const variable = this.#skip(')') ? undefined : this.#next();
    let condition: Condition | null = null;
    if (variable) {
      this.#need(':');
      this.#variables.add(variable);
      if (!this.#skip(')')) {
        condition = this.#or();
        this.#need(')');
      }
    }
    this.#isInList = false;
    return { some: some as 'any' | 'all', over, condition };
  }

  #comparison(): Condition {
    const left = this.#expression();
    const operator = this.#tokens[this.#at];
    // A condition may stand alone: startswith(nom,'L').
    if ('call' in left && (operator === undefined || [')', 'and', 'or'].includes(operator))) return left;
    this.#at++;
    if (!operator || !comparisons.has(operator)) return badQuery(`opérateur « ${operator ?? ''} » inconnu`);
    return { compare: operator, left, right: this.#expression() };
  }

  #path(text: string): Path {
    const path = pathOf(text);
    return this.#variables.has(path[0]!) ? path.slice(1) : path;
  }

  #expression(): Expression {
    const text = this.#next();
    const quoted = /^\w*'(.*)'$/s.exec(text);
    if (quoted) return { value: quoted[1]!.replaceAll("''", "'") };
    if (/^-?\d/.test(text)) return { value: parseFloat(text) };
    if (text === 'null') return { value: null };
    if (text === 'true' || text === 'false') return { value: text === 'true' };
    if (!/^[\p{L}_]/u.test(text)) return badQuery(`« ${text} » inattendu`);
    if (!this.#skip('(')) return { path: this.#path(text) };
    this.#search();
    const args = this.#deeper(() => {
      const list = [this.#expression()];
      while (this.#skip(',')) list.push(this.#expression());
      return list;
    });
    this.#need(')');
    // Inside any(), the client puts the variable before the function: x1/tolower(prenom).
    return { call: text.split('/').at(-1)!.toLowerCase(), args };
  }
}
