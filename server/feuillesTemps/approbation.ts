import type { Row } from '#domain/entities/index';
import { banquesEmploye, banquesEnErreur, messageBanques, soldesCourants } from '#domain/rules/banques';
import { erreursDe } from '#domain/rules/feuilleTemps';
import { typeFt } from '#domain/entities/codes';
import type { Db } from '../db.ts';
import { within } from '../rules.ts';
import { sql } from '../sql.ts';
import { day } from '../time.ts';
import type { Periode } from './feuillesTemps.ts';

/**
 * Why the official timesheet of a period can't be approved, if so: hours that payroll could not pay, or an hour bank
 * that they leave out of its bounds. The manager's editor refuses the same.
 */
export function refusApprobation(db: Db, periode: Periode): string | null {
  const { personneId: personne_id, start, end } = periode;
  const officials = db.all(
    'presence_ft',
    sql`personne_id = ${personne_id} AND type_ft = ${typeFt.officielle} AND ${within('start_time', start, end)}
      ORDER BY start_time`,
  );
  const wrong = officials.find((row) => erreursDe(row).length);
  if (wrong) return `${wrong.start_time!.slice(0, 10)} : ${erreursDe(wrong).join(' ')}`;
  const banques = banquesEnErreur(
    soldesCourants(banquesEmploye(soldesDe(db, personne_id), rowsUntil(db, periode), periode)),
  );
  return banques.length ? messageBanques(banques) : null;
}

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
