import type { Row } from '#domain/entities/index';
import type { Db } from '../db.ts';

/** In whole months. */
function ageOn(date: string, naissance: string): number {
  const [from, to] = [naissance, date].map((text) => text.slice(0, 10).split('-').map(Number));
  return (to![0]! - from![0]!) * 12 + to![1]! - from![1]! - (to![2]! < from![2]! ? 1 : 0);
}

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
    const months = ageOn(date, date_naissance);
    const found = groupes.find(
      ({ age_min, age_max }) => months >= (age_min ?? 0) && months <= (age_max ?? Infinity),
    );
    return found?.id ?? chosen;
  };
}
