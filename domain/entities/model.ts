import { type Weekday, fromMonday } from '../rules/cycle.ts';

/** How a value is kept: times of day are ISO 8601 durations, date-times are local and carry no zone. */
export type Kind = 'Int32' | 'Double' | 'Decimal' | 'String' | 'Boolean' | 'DateTime' | 'Time';

export interface EntityType {
  /** Default: `id`. */
  readonly key?: readonly string[];
  /** Further names under which rows of this type are asked for; its own name always works. */
  readonly resources?: readonly string[];
  /**
   * Where the last save holds, in the whole row or in these fields: taps, settings and machines write them. Everywhere
   * else, of two who change one field at once, the second sees what the first has saved, and chooses.
   */
  readonly lastHolds?: true | readonly string[];
  /** What a tap on attendance writes: it holds, whatever somebody has planned there. */
  readonly tapped?: Readonly<Record<string, number>>;
  /** Deleted to make room for what the same save adds: whoever does so second is told, and adds nothing. */
  readonly splitOnce?: true;
  /** Only one row has these values, of dates the day: what a second person adds goes into it. */
  readonly unique?: readonly string[];
  /** Where a second person adds to such a row, her 0 says something in these fields; in others it is as good as nothing. */
  readonly zeroSays?: readonly string[];
  /** What a new row of this type holds before anybody has chosen: where there is one already, that says nothing either. */
  readonly begins?: Readonly<Record<string, string | number>>;
  /** Texts that hold a picture or a whole file: others have the length of a note. */
  readonly files?: readonly string[];
  readonly fields: Readonly<Record<string, Kind>>;
  /** Relations whose foreign key stands here: [type, own field]. */
  readonly one?: Readonly<Record<string, readonly [type: string, field: string]>>;
  /** Relations whose foreign key stands on the other type: [type, its field]. */
  readonly many?: Readonly<Record<string, readonly [type: string, field: string]>>;
  /** As `many`, with at most one row. */
  readonly single?: Readonly<Record<string, readonly [type: string, field: string]>>;
}

/** The same field for each day of the week: `...everyDay('{jour}_debut', 'Time')` gives `lundi_debut`, `mardi_debut`… */
export const everyDay = <const P extends string, const K extends Kind>(pattern: P, kind: K): EveryDay<P, K> =>
  Object.fromEntries(
    fromMonday.map((jour) => [pattern.replace('{jour}', jour), kind]),
  ) as unknown as EveryDay<P, K>;
type EveryDay<P extends string, K> = {
  readonly [
    D in Weekday as P extends `${infer Before}{jour}${infer After}` ? `${Before}${D}${After}` : never
  ]: K;
};

/** Declares a family of entity types and keeps their exact names for the type checker. */
export const family = <const F extends Readonly<Record<string, EntityType>>>(types: F): F => types;

interface InMemory {
  Int32: number;
  Double: number;
  Decimal: number;
  String: string;
  Boolean: boolean;
  DateTime: Date;
  Time: string;
}
interface OnDisk extends Omit<InMemory, 'DateTime'> {
  DateTime: string;
}

type Fields<F, Values> = {
  -readonly [N in keyof F]: F[N] extends keyof Values ? Values[F[N]] | null : never;
};
/** The stored fields as the applications hold them: date-times are dates. */
export type Stored<T extends EntityType> = Fields<T['fields'], InMemory>;
/** The stored fields as the back-end holds them: date-times are `YYYY-MM-DDTHH:MM:SS`. */
export type Plain<T extends EntityType> = Fields<T['fields'], OnDisk>;
