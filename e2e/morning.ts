import { typePersonne } from '#domain/entities/codes';
import { weekdays } from '#domain/rules/cycle';
import type { Db } from '../server/db.ts';
import { day, now } from '../server/time.ts';

/**
 * The demonstration is as far as the clock: by noon nearly everybody has come, and on weekends few do. Journeys begin on
 * the same morning at any hour: one child in four is there, the others are awaited, and Léa is one of them.
 */
export function beginMorning(db: Db): void {
  db.atomic(() => {
    // One tap records, whoever signs in.
    for (const { id } of db.all('user_option'))
      db.save('user_option', { id, presence_click_simple: 1, depart_click_simple: 1 });
    const today = weekdays[new Date().getDay()]!;
    if (today === 'samedi' || today === 'dimanche') {
      for (const { id } of db.all('contrat_detail')) db.save('contrat_detail', { id, [today]: 1 });
    }
    for (const [i, { id: personne_id, bc_id, installation_id, puce_id }] of db
      .all('personne', { personne_type_id: typePersonne.enfant })
      .entries()) {
      const punches = { personne_id, date: day() };
      db.remove('presence_fins', punches);
      db.remove('presence_debuts', punches);
      if (i % 4 === 1)
        db.save('presence_debuts', { ...punches, bc_id, installation_id, puce_id, debut: now() });
    }
  });
  db.raw.exec('DELETE FROM _presence_refresh');
}
