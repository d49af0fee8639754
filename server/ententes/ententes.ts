import { codeJour, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { weekdays } from '#domain/rules/cycle';
import { type CodeEntente, codeEntente, isExpected, semainesOf } from '#domain/rules/ententes';
import { arrivals, departures } from '../personnes/departs.ts';
import type { Db } from '../db.ts';
import { sql } from '../sql.ts';
import { day, daysBetween } from '../time.ts';

/** One day of an agreement, school periods apart. */
export interface JourEntente {
  /** Midnight. */
  readonly date: string;
  /** `P`: the child is expected, `R`: as a replacement, else empty. */
  readonly code: CodeEntente | '';
  readonly contrat: Row<'contrat'>;
  readonly semaine: Row<'contrat_detail'>;
}

/** The agreements as dated days, from one day to another, both included: of one child, or of all. */
export function joursEntente(
  db: Pick<Db, 'all' | 'prepare'>,
  start: Date | string,
  end: Date | string,
  personneId?: string | null,
): JourEntente[] {
  const contrats = db.all(
    'contrat',
    sql`date_debut < ${day(1, end)} AND (date_fin IS NULL OR date_fin >= ${day(0, start)})
      AND personne_id = ifnull(${personneId}, personne_id)`,
  );
  const weeks = Map.groupBy(
    db.all('contrat_detail', { contrat_id: contrats.map(({ id }) => id) }),
    ({ contrat_id }) => contrat_id,
  );
  const isGone = departures(db, personneId);
  const isToCome = arrivals(db, start);
  return daysBetween(day(0, start), end).flatMap((date) => {
    const jours = new Map<string, JourEntente>();
    const present = contrats.filter(
      (contrat) => !isGone(contrat.personne_id, date) && !isToCome(contrat, date),
    );
    for (const contrat of present) {
      for (const semaine of semainesOf(contrat, weeks.get(contrat.id) ?? [], date)) {
        const code = codeEntente(semaine, weekdays[date.getDay()]!);
        const key = `${contrat.personne_id} ${semaine.service_id}`;
        const known = jours.get(key);
        // Who begins a new agreement need not end the old one. The weeks of one agreement may name two groups.
        const counts =
          known?.contrat === contrat
            ? !known.code
            : !known || known.contrat.date_debut! <= contrat.date_debut!;
        if (counts) jours.set(key, { date: day(0, date), code, contrat, semaine });
      }
    }
    return [...jours.values()];
  });
}

/** Holidays and other days on which the house stays closed. */
export const joursFermes = (db: Pick<Db, 'all'>): ReadonlySet<string | null> =>
  new Set(db.all('ferie').map(({ date_ferie }) => date_ferie));

/** A day on which a child is expected: by her agreement, or beyond it. */
export interface JourPrevu extends Pick<JourEntente, 'date' | 'code'> {
  readonly contrat: Pick<Row<'contrat'>, 'personne_id' | 'mf_id' | 'installation_id'>;
  readonly semaine: Pick<Row<'contrat_detail'>, 'id' | 'service_id' | 'mf_id' | 'installation_id'>;
}

/**
 * Who is expected from one day to another, both included: nobody on days on which the house stays closed. The office and
 * parents may plan a child on days of which her agreement says nothing: then she is looked for like all others.
 */
export function joursPrevus(
  db: Pick<Db, 'all' | 'prepare'>,
  start: Date | string,
  end: Date | string,
  personneId?: string | null,
): JourPrevu[] {
  const closed = joursFermes(db);
  const isGone = departures(db, personneId);
  const agreed = joursEntente(db, start, end, personneId).filter(
    ({ code, date }) => code && !closed.has(date),
  );
  const keyOf = ({ date, contrat, semaine }: JourPrevu) =>
    `${date} ${contrat.personne_id} ${semaine.service_id}`;
  const known = new Set(agreed.map(keyOf));
  const planned = db
    .all(
      'horaire',
      sql`type = 0 AND horairecode_id IN ${[codeJour.remplacement, codeJour.confirme]}
        AND start_time >= ${day(0, start)} AND start_time < ${day(1, end)}
        AND personne_id = ifnull(${personneId}, personne_id)
        AND personne_id IN (SELECT id FROM personne WHERE personne_type_id = ${typePersonne.enfant})`,
    )
    .map(({ id, personne_id, service_id, mf_id, installation_id, ...row }): JourPrevu => ({
      date: day(0, row.start_time!),
      code: row.horairecode_id === codeJour.remplacement ? 'R' : 'P',
      contrat: { personne_id, mf_id, installation_id },
      // Lists hold these days beside the weeks of agreements, whose keys are others.
      semaine: { id: id! + 1_000_000_000, service_id, mf_id, installation_id },
    }))
    .filter((jour) => !known.has(keyOf(jour)) && !closed.has(jour.date))
    .filter(({ contrat, date }) => !isGone(contrat.personne_id, date));
  return [...agreed, ...planned];
}

export const expectedOn = (db: Db, date: Date | string): JourPrevu[] => joursPrevus(db, date, date);

/**
 * Nobody enters a child's own group and place: they are those of the agreement that holds, or of the first one to come.
 * A week may name another place for some days: on these the child stands on its lists, also on that of the allergies.
 */
export function followAgreement(db: Db, id: string | null | undefined): void {
  const enfant = id && db.one('personne', { id });
  if (!enfant) return;
  const contrats = db.all(
    'contrat',
    sql`personne_id = ${id} AND (date_fin IS NULL OR date_fin >= ${day()}) ORDER BY date_debut, id`,
  );
  const contrat = contrats.findLast(({ date_debut }) => date_debut && date_debut < day(1)) ?? contrats[0];
  const semaines = contrat ? db.all('contrat_detail', { contrat_id: contrat.id }) : [];
  const mf_id = contrat?.mf_id ?? semaines.find((semaine) => semaine.mf_id)?.mf_id ?? enfant.mf_id;
  const today = new Date();
  const expected =
    contrat && semainesOf(contrat, semaines, today).find((semaine) => isExpected(semaine, today));
  const installation_id = expected?.installation_id ?? contrat?.installation_id ?? enfant.installation_id;
  if (mf_id !== enfant.mf_id || installation_id !== enfant.installation_id)
    db.save('personne', { id, mf_id, installation_id });
}

/**
 * Agreements begin, and days at another place come, without anybody saving them on that day. `last` is the day on which
 * they were last looked at: what has begun since is caught up with.
 */
export function beginAgreements(db: Db, last: string | null): void {
  const begun = db.all(
    'contrat',
    sql`(date_debut >= ${last ?? ''} AND date_debut < ${day(1)}) OR EXISTS (SELECT 1 FROM contrat_detail d
      WHERE d.contrat_id = contrat.id AND d.installation_id <> contrat.installation_id)`,
  );
  for (const id of new Set(begun.map(({ personne_id }) => personne_id))) followAgreement(db, id);
}
