import type { Row } from '#domain/entities/index';
import { banquesEmploye, banquesEnErreur, messageBanques, soldesCourants } from '#domain/rules/banques';
import { erreursDe, joursEnDouble } from '#domain/rules/feuilleTemps';
import type { Db } from '../db.ts';
import { sql } from '../sql.ts';
import { day } from '../time.ts';
import { officialsOf, type Periode } from './feuillesTemps.ts';

/**
 * Why the official timesheet of a period can't be approved, if so: hours that payroll could not pay, or an hour bank
 * that they leave out of its bounds. The manager's editor refuses the same.
 */
export function refusApprobation(db: Db, periode: Periode): string | null {
  const wrong = officialsOf(db, periode).find((row) => erreursDe(row).length);
  if (wrong) return `${wrong.start_time!.slice(0, 10)} : ${erreursDe(wrong).join(' ')}`;
  const banques = banquesEnErreur(
    soldesCourants(banquesEmploye(soldesDe(db, periode.personneId), rowsUntil(db, periode), periode)),
  );
  return banques.length ? messageBanques(banques) : null;
}

/** Approves the official rows of a period. Says why not, where the manager has to look at them first. */
export function approve(db: Db, periode: Periode): string | null {
  const waiting = officialsOf(db, periode).filter(({ approuve_cpe }) => !approuve_cpe);
  const refus = waiting.length ? refusApprobation(db, periode) : null;
  if (!refus) for (const { id } of waiting) db.save('presence_ft', { id, approuve_cpe: true });
  return refus;
}

/** The days of the official timesheet whose hours overlap. */
export const enDouble = (db: Db, periode: Periode): string[] => joursEnDouble(officialsOf(db, periode));

/** What comes after the period is another approval's. */
const rowsUntil = (db: Db, { personneId, end }: Periode) =>
  db.all('presence_ft', sql`personne_id = ${personneId} AND start_time < ${day(1, end)}`);

function soldesDe(db: Db, personne_id: string) {
  const calculs = Map.groupBy(db.all('banque_calcul'), ({ banque_id }) => banque_id);
  const banques = new Map(
    db.all('banque').map((banque) => [banque.id, { ...banque, banque_calcul: calculs.get(banque.id) ?? [] }]),
  );
  return db
    .all('educatrice_banque', { personne_id })
    .map((solde: Row<'educatrice_banque'>) => ({ ...solde, banque: banques.get(solde.banque_id) ?? null }));
}
