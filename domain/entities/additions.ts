import type { StoredOf, TypeName } from './index.ts';

/** Properties that the applications compute from an entity's stored fields; they are never sent or stored. */
const computed = <T extends TypeName, A extends object>(
  _type: T,
  properties: A & ThisType<StoredOf<T> & A>,
): A => properties;

export const additions = {
  personne: computed('personne', {
    get nomcomplet(): string {
      return [this.nom, this.prenom].filter(Boolean).join(' ');
    },
  }),
};

export type Additions = typeof additions;
