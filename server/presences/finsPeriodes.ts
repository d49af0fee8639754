import { statutPresence, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { sejoursOf } from '#domain/rules/sejours';
import { daily } from '../daily.ts';
import type { Db } from '../db.ts';
import { within } from '../rules.ts';
import { sql } from '../sql.ts';
import { at, clock, day, now, seconds } from '../time.ts';

/**
 * The hours at which the children of a period go back to class by themselves: its end, and for whoever was received later
 * the beginning of the next one.
 */
function departsAuto(db: Db, { heure_fin }: Row<'service'>): string[] {
  const end = seconds(heure_fin ?? '');
  if (end === undefined) return [];
  const starts = db.all('service').flatMap(({ heure_debut }) => seconds(heure_debut ?? '') ?? []);
  const later = [...new Set(starts)].filter((start) => start > end).sort((a, b) => a - b);
  return [end, ...later].map((time) => clock(time / 60));
}
const periodEnded = (service_id: number | null, nth: number) => `period ${service_id}${nth ? ` ${nth}` : ''}`;

/**
 * At the end of a period with automatic departure nobody records that the children leave. Ends that passed while the
 * server was off are caught up with.
 */
export function endPeriods(db: Db): void {
  for (const service of db.all('service', { depart_auto: true })) {
    const heures = departsAuto(db, service);
    for (const [nth, heure] of heures.entries()) {
      if (at(day(), heure) > now()) break;
      daily(db, periodEnded(service.id, nth), (last) =>
        endSince(db, service.id, last ? day(1, last) : day(), heures.slice(0, nth + 1)),
      );
    }
  }
}

/** A period whose end is changed today ends once more, at its new hour: who has come since is still there until then. */
export function endAnew(db: Db, { id }: Row<'service'>): void {
  db.prepare("DELETE FROM _done WHERE date = ? AND what || ' ' LIKE ?").run(day(), `${periodEnded(id, 0)} %`);
}

/** Those who have come between the last two of these hours leave. */
function endSince(db: Db, service_id: number | null, first: string, heures: readonly string[]): void {
  const [heure, before] = heures.toReversed();
  const there = db.all(
    'presence_histo',
    sql`service_id = ${service_id} AND statut = ${statutPresence.sejour} AND end_time IS NULL AND ${within('start_time', first, day())}
      AND personne_id IN (SELECT id FROM personne WHERE personne_type_id = ${typePersonne.enfant})`,
  );
  for (const { personne_id, installation_id, bc_id, start_time } of there) {
    const date = day(0, start_time!);
    const fin = at(date, heure!);
    if (start_time! < fin && (!before || start_time! >= at(date, before)))
      db.save('presence_fins', { personne_id, installation_id, bc_id, service_id, date, fin });
  }
}

/** A device without a connection tells of an arrival when the period has ended: that child went back to class too. */
export function endPeriodOf(db: Db, arrivee: Row<'presence_debuts'>): void {
  const { id, personne_id, installation_id, bc_id, service_id, date, debut } = arrivee;
  const service = service_id && db.one('service', { id: service_id, depart_auto: true });
  if (!service || !date || !debut) return;
  const fins = departsAuto(db, service).map((heure) => at(date, heure));
  const nth = fins.findIndex((heure) => debut < heure);
  const fin = fins[nth];
  if (!fin) return;
  const hasEnded = db
    .prepare('SELECT 1 FROM _done WHERE what = ? AND date >= ?')
    .get(periodEnded(service_id, nth), day(0, date));
  if (!hasEnded || !db.one('personne', { id: personne_id, personne_type_id: typePersonne.enfant })) return;
  const own = { personne_id, service_id, installation_id, date };
  const sejours = sejoursOf(db.all('presence_debuts', own), db.all('presence_fins', own));
  if (sejours.some(({ arrivee, depart }) => arrivee.id === id && !depart))
    db.save('presence_fins', { ...own, bc_id, fin });
}
