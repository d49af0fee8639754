import { typeFt } from '#domain/entities/codes';
import { codeFerie } from '#domain/rules/modeles';
import type { Change, Db } from '../db.ts';
import { joursFermes } from '../ententes/ententes.ts';
import { sql } from '../sql.ts';
import { at, day } from '../time.ts';
import { quartsOf } from './quarts.ts';

/**
 * A holiday that is moved takes along what is written for it on the schedule, to whoever would work on its new day. Hours
 * that she has submitted, or a manager approved, stay as they were, and so does the schedule of last year when its holiday
 * gets a new date.
 */
export function suivreFerie(db: Db, { state, row, old }: Omit<Change<'ferie'>, 'type'>): void {
  const before = old?.date_ferie && day(0, old.date_ferie);
  const now = state !== 'Deleted' && row.date_ferie ? day(0, row.date_ferie) : null;
  if (!before || before === now || before < day(-60) || joursFermes(db).has(before)) return;
  const code = codeFerie(db.all('horairecode'));
  const there = now ? quartsOf(db, now, now) : [];
  for (const own of code ? db.all('horaire', { horairecode_id: code.id, start_time: before }) : []) {
    // Of a day that is still to come, the schedule tells who works, whatever was submitted ahead.
    if (before < day() && estRemise(db, own.personne_id, before)) continue;
    const ofDay = there.filter(({ personne_id }) => personne_id === own.personne_id);
    const quart = ofDay.find(({ ferme }) => ferme);
    if (!now || (!quart && (own.horaire_base_id || ofDay.length))) db.remove('horaire', { id: own.id });
    else
      db.save('horaire', {
        id: own.id,
        start_time: now,
        end_time: day(1, now),
        debut: own.debut && at(now, own.debut),
        fin: own.fin && at(now, own.fin),
        horaire_base_id: quart?.horaire_base_id ?? null,
        horaire_periode_id: quart?.horaire_periode_id ?? own.horaire_periode_id,
      });
  }
}

/** The timesheet of this day is no longer for the schedule to say. */
const estRemise = (db: Db, personne_id: string | null, date: string): boolean =>
  !!db.one('presence_ft', { personne_id, type_ft: typeFt.officielle, start_time: date }) ||
  !!db.one(
    'presence_ft_approbation',
    sql`personne_id = ${personne_id} AND date_debut <= ${date} AND date_fin >= ${date}`,
  );
