import { communications } from './communications.ts';
import { contrats } from './contrats.ts';
import { employes } from './employes.ts';
import { enfants } from './enfants.ts';
import { evenements } from './evenements.ts';
import { feuillesTemps } from './feuilles-temps.ts';
import { horaires } from './horaires.ts';
import { installations } from './installations.ts';
import { personnes } from './personnes.ts';
import { presences } from './presences.ts';
import { soutien } from './soutien.ts';
import { tableaux } from './tableaux.ts';
import { television } from './television.ts';
import { visites } from './visites.ts';
import type { Additions } from './additions.ts';
import type { EntityType, Plain, Stored } from './model.ts';

type Breeze = typeof communications &
  typeof contrats &
  typeof employes &
  typeof enfants &
  typeof evenements &
  typeof feuillesTemps &
  typeof horaires &
  typeof installations &
  typeof personnes &
  typeof presences &
  typeof tableaux &
  typeof visites;

/** The three entity services of the back-end and their types. */
export const services = {
  Breeze: {
    ...communications,
    ...contrats,
    ...employes,
    ...enfants,
    ...evenements,
    ...feuillesTemps,
    ...horaires,
    ...installations,
    ...personnes,
    ...presences,
    ...tableaux,
    ...visites,
  } as Breeze,
  BreezeTV: television,
  BreezeJira: soutien,
};

/** Every entity type is named `type:#TolvanexAppWeb` by the entity services. */
export const namespace = 'TolvanexAppWeb';

// Interfaces, so that the checker resolves a type only when it is asked for.
interface Model extends Breeze, Television, Soutien {}
type Television = typeof television;
type Soutien = typeof soutien;

export type TypeName = keyof Model & string;

type Relations<T extends EntityType> = {
  readonly [N in keyof NonNullable<T['one']>]: EntityAt<NonNullable<T['one']>[N]> | null;
} & {
  readonly [N in keyof NonNullable<T['single']>]: EntityAt<NonNullable<T['single']>[N]> | null;
} & {
  readonly [N in keyof NonNullable<T['many']>]: EntityAt<NonNullable<T['many']>[N]>[];
};
type EntityAt<R> = R extends readonly [infer N extends TypeName, string] ? Entity<N> : never;

export type StoredOf<N extends TypeName> = Stored<Model[N]>;

/** The type that each relation of a kind leads to. */
export type RelatedName<N extends TypeName, Kind extends 'one' | 'many'> = NamesOf<Model[N], Kind>;
type NamesOf<T extends EntityType, Kind extends 'one' | 'many'> = {
  readonly [R in keyof NonNullable<T[Kind]>]: NameAt<NonNullable<T[Kind]>[R]>;
};
type NameAt<R> = R extends readonly [infer N extends TypeName, string] ? N : never;

/** A row as the back-end keeps and sends it. */
export type Row<N extends TypeName> = Plain<Model[N]>;

/** An entity in the cache of an application: stored fields, relations, and what additions.ts adds. */
export type Entity<N extends TypeName> = StoredOf<N> &
  Relations<Model[N]> &
  (N extends keyof Additions ? Additions[N] : unknown) & {
    /** Loaded by a projection: counts as absent for look-ups by key. */
    isPartial?: boolean;
  };
