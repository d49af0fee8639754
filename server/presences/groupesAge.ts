import type { Row } from '#domain/entities/index';
import { ageEnMois } from '#domain/rules/ages';
import type { Db } from '../db.ts';

/**
 * The age group of a child on a date: that of her months, or the one that the office has chosen in her file and seldom
 * changes as she grows. Where one is unknown the other counts: an infant takes more educators than others.
 */
export function groupesAgeOf(db: Db, byBirthday: boolean) {
  const groupes = db.all('groupe_age');
  const ofFile = new Map(db.all('enfant').map(({ personne_id, groupe_age }) => [personne_id, groupe_age]));
  return ({ id, date_naissance }: Row<'personne'>, date: string): number | null => {
    const chosen = ofFile.get(id) ?? null;
    if ((chosen && !byBirthday) || !date_naissance) return chosen;
    const months = ageEnMois(date_naissance, date);
    const found = groupes.find(
      ({ age_min, age_max }) => months >= (age_min ?? 0) && months <= (age_max ?? Infinity),
    );
    return found?.id ?? chosen;
  };
}
