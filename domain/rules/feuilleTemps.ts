import { statutFt, typeFt } from '#domain/entities/codes';
import { type Moment, isoDay, plusDays } from './cycle.ts';
import { getDuree, isPauseTropLongue, seTouchent } from './durees.ts';

/** Applications hold moments as dates, the back-end as texts. */
interface Quart<M extends Moment> {
  readonly debut: M | null;
  readonly fin: M | null;
  readonly pause: number | null;
  readonly installation_id: number | null;
  readonly fonction_id: number | null;
  readonly bc_id: number | null;
}
interface Sejour<M extends Moment> {
  readonly start_time: M | null;
  readonly end_time: M | null;
  readonly installation_id: number | null;
  readonly bc_id: number | null;
}

/** An employee's own row that was made of something else: once removed, it does not come back with the next copy. */
const copie = { type_ft: typeFt.employe, statut: statutFt.comptee, imported: true } as const;

interface Codes {
  readonly horairecode_id: number | null;
  /** The only one that she holds: shifts need not say as what she works, and timesheets must. */
  readonly fonction_id: number | null;
}

/** A planned shift as a row of its day, under the code that it has on timesheets. */
export const copieHoraire = <M extends Moment>(
  start_time: M,
  { debut, fin, pause, installation_id, fonction_id, bc_id }: Quart<M>,
  codes: Codes,
) => ({
  ...copie,
  start_time,
  debut,
  fin,
  installation_id,
  fonction_id: fonction_id ?? codes.fonction_id,
  bc_id,
  horairecode_id: codes.horairecode_id,
  pause_non_remu: pause ?? 0,
});

/** What the badge tells, as a row of its day. */
export const copiePresence = <M extends Moment>(
  start_time: M,
  { start_time: debut, end_time: fin, installation_id, bc_id }: Sejour<M>,
  codes: Codes,
) => ({ ...copie, start_time, debut, fin, installation_id, bc_id, ...codes, pause_non_remu: 0 });

/** Functions are paid differently: of several, the employee or her manager chooses. */
export const seuleFonction = ([first, ...others]: readonly (number | null)[]): number | null =>
  (!others.length && first) || null;

interface Ligne {
  readonly debut: Moment | null;
  readonly fin: Moment | null;
  readonly pause_non_remu: number | null;
  readonly horairecode_id: number | null;
  readonly installation_id: number | null;
  readonly fonction_id: number | null;
  readonly statut: number | null;
}

export const messagePause = 'Le temps de pause est supérieur ou égal au total du temps inscrit.';

/** What keeps a row from being saved by a manager, and from being approved; a row that was taken away keeps nothing. */
export function erreursDe(row: Ligne): string[] {
  if (row.statut !== statutFt.comptee) return [];
  const minutes = row.debut && row.fin ? getDuree(row.debut, row.fin) : null;
  const rules: [boolean, string][] = [
    [!row.horairecode_id, "Code d'horaire manquant."],
    [!row.debut, 'Heure de début manquante.'],
    [!row.fin, 'Heure de fin manquante.'],
    [!row.installation_id, 'Installation manquante.'],
    [!row.fonction_id, 'Fonction manquante.'],
    [minutes !== null && minutes < 0, "L'heure de début doit être plus petite ou égale à l'heure de fin."],
    [minutes === 0, 'Le total des heures doit être supérieur à zéro.'],
    [isPauseTropLongue(row.debut, row.fin, row.pause_non_remu), messagePause],
  ];
  return rules.filter(([fails]) => fails).map(([, message]) => message);
}

interface Soumission {
  readonly type_ft: number | null;
  readonly approuve_employe: boolean | null;
}
type Heures = Pick<Ligne, 'debut' | 'fin' | 'statut'> & { readonly start_time: Moment | null };

/**
 * The days, in their order, on which rows share some of their hours, which are then paid twice. That may be meant, as for
 * a premium: it is told, and refused nowhere.
 */
export function joursEnDouble(rows: readonly Heures[]): string[] {
  const counted = rows.filter(
    (row) => row.statut === statutFt.comptee && row.start_time && row.debut && row.fin,
  );
  const days = Map.groupBy(counted, ({ start_time }) => isoDay(plusDays(start_time!, 0)));
  const overlaps = (ofDay: readonly Heures[]) =>
    ofDay.some((row, i) => ofDay.slice(i + 1).some((other) => seTouchent(row, other)));
  return [...days.keys()].filter((date) => overlaps(days.get(date)!)).sort();
}
export const messageEnDouble = (jours: readonly string[]): string =>
  `Des heures se chevauchent et seront comptées deux fois : ${jours.join(', ')}.`;

/**
 * The days on which the official timesheet pays otherwise than what its employee has submitted: her hour banks count
 * them as they are paid.
 */
export function joursCorriges(rows: readonly (Ligne & Heures & Soumission)[]): string[] {
  const days = Map.groupBy(
    rows.filter(({ start_time }) => start_time),
    ({ start_time }) => isoDay(plusDays(start_time!, 0)),
  );
  const isCorrected = (ofDay: readonly (Ligne & Soumission)[]) => {
    const own = ofDay.filter(({ type_ft }) => type_ft === typeFt.employe);
    const official = ofDay.filter(({ type_ft }) => type_ft === typeFt.officielle);
    const isSubmitted = own.every(({ approuve_employe }) => approuve_employe);
    return official.length > 0 && isSubmitted && minutesParCode(own) !== minutesParCode(official);
  };
  return [...days]
    .filter(([, ofDay]) => isCorrected(ofDay))
    .map(([date]) => date)
    .sort();
}

function minutesParCode(rows: readonly Ligne[]): string {
  const sums = new Map<number | null, number>();
  for (const { debut, fin, pause_non_remu, horairecode_id, statut } of rows)
    if (statut === statutFt.comptee)
      sums.set(horairecode_id, (sums.get(horairecode_id) ?? 0) + getDuree(debut, fin, pause_non_remu));
  return JSON.stringify([...sums].sort(([a], [b]) => (a ?? 0) - (b ?? 0)));
}

/** The days on which somebody is noted as there without a departure: presences are copied without such a stay. */
export function joursSansDepart(
  sejours: readonly Pick<Sejour<Moment>, 'start_time' | 'end_time'>[],
  rows: readonly Pick<Heures, 'start_time' | 'fin'>[],
): string[] {
  const jourDe = (moment: Moment | null) => moment && isoDay(plusDays(moment, 0));
  const jours = sejours.flatMap(({ start_time, end_time }) => {
    const jour = jourDe(start_time);
    // She may have noted these hours herself.
    const isNoted = rows.some((row) => jourDe(row.start_time) === jour && getDuree(start_time, row.fin) > 0);
    return jour && !end_time && !isNoted ? [jour] : [];
  });
  return [...new Set(jours)].sort();
}
