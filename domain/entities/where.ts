import type { RelatedName, StoredOf, TypeName } from './index.ts';

type Test<V> =
  | V
  | {
      readonly eq?: V;
      readonly ne?: V;
      readonly gt?: V;
      readonly ge?: V;
      readonly lt?: V;
      readonly le?: V;
      readonly in?: readonly V[];
      readonly startswith?: string;
      readonly endswith?: string;
      readonly contains?: string;
    };

/**
 * A condition on rows, all its members together: `{ statut: 208, date_depart: { ge: debut } }`.
 * A related row has its own: `{ personne: { statut: 208 } }`; a list of them `{ contrats: { any: { … } } }`.
 */
export type Where<N extends TypeName> = {
  readonly [F in keyof StoredOf<N>]?: Test<StoredOf<N>[F]>;
} & {
  readonly [R in keyof RelatedName<N, 'one'>]?: Where<RelatedName<N, 'one'>[R]>;
} & {
  readonly [R in keyof RelatedName<N, 'many'>]?:
    { readonly any: Where<RelatedName<N, 'many'>[R]> } | { readonly all: Where<RelatedName<N, 'many'>[R]> };
} & {
  readonly and?: readonly Where<N>[];
  readonly or?: readonly Where<N>[];
  readonly not?: Where<N>;
};
