import { statutFt, typeFt } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { estFerme } from '#domain/rules/arriveeDepart';
import { copieHoraire, copiePresence, seuleFonction } from '#domain/rules/feuilleTemps';
import { codeFerie } from '#domain/rules/modeles';
import type { Change, Db } from '../db.ts';
import { joursFermes } from '../ententes/ententes.ts';
import { within } from '../rules.ts';
import { sql } from '../sql.ts';
import { day } from '../time.ts';
import { codesOf, ofType, type Periode, planned, rowsOf, stays } from './feuillesTemps.ts';
import { hours } from './paie.ts';

type Ft = Row<'presence_ft'>;
export type Source = 'horaire' | 'presence';
type Copie = ReturnType<typeof copieHoraire<string>> | ReturnType<typeof copiePresence<string>>;

/**
 * Copies into the employee's timesheet what it does not hold yet of the schedule or of the recorded presences. Days that
 * she has filled otherwise, changed or submitted stay as they are, and what she has removed does not come back; only
 * when she asks herself (`again`) is a day filled on which nothing is left.
 */
export function copy(
  db: Db,
  periode: Periode,
  source: Source,
  {
    again,
    ...values
  }: Partial<Pick<Ft, 'fonction_id' | 'horairecode_id'>> & { readonly again?: boolean } = {},
): void {
  const found = source === 'horaire' ? quartsCopies(db, periode) : sejoursCopies(db, periode, values);
  if (source === 'horaire') dropOutdated(db, periode, found);
  else dropCorrected(db, periode, found);
  fill(db, periode, found, { source, again });
}

function fill(
  db: Db,
  periode: Periode,
  found: readonly Copie[],
  {
    source,
    again = false,
    isCorrected = false,
  }: { readonly source: Source; readonly again?: boolean | undefined; readonly isCorrected?: boolean },
): void {
  const { personneId: personne_id } = periode;
  const noted = notedDays(db, periode);
  const copied = db.prepare('SELECT heures FROM _heures_copiees WHERE personne_id = ? AND date = ?');
  const copiedBefore = (date: string) => copied.all(personne_id, date).map(({ heures }) => String(heures));
  const remember = db.prepare('INSERT OR IGNORE INTO _heures_copiees VALUES (?, ?, ?)');
  const forget = db.prepare("DELETE FROM _heures_copiees WHERE personne_id = ? AND date = ? AND heures = ''");
  for (const [date, fresh] of Map.groupBy(found, ({ start_time }) => start_time)) {
    const rows = noted.get(date) ?? [];
    const kept = again && rows.every(({ statut }) => statut !== statutFt.comptee) ? [] : rows;
    const isCopy = (row: Ft) =>
      row.imported && !row.approuve_employe && fresh.some((one) => hours(one) === hours(row));
    if (!kept.every(isCopy)) continue;
    // Timesheets by lines delete what an employee removes of a day.
    const held = new Set([...kept.map(hours), ...(kept.length || isCorrected ? copiedBefore(date) : [])]);
    for (const row of fresh) {
      if (held.has(hours(row))) continue;
      held.add(hours(row));
      const { id } = db.save('presence_ft', { ...row, personne_id });
      remember.run(personne_id, date, hours(row));
      forget.run(personne_id, date);
      db.prepare('INSERT OR REPLACE INTO _copie (ligne, valeurs) VALUES (?, ?)').run(id, markOf(row, source));
    }
  }
}

const fonctionOf = (db: Db, personne_id: string): number | null =>
  seuleFonction(db.all('educatrice_fonction', { personne_id }).map(({ fonction_id }) => fonction_id));

function quartsCopies(db: Db, periode: Periode) {
  const fonction_id = fonctionOf(db, periode.personneId);
  return planned(db, periode).map((quart) =>
    copieHoraire(day(0, quart.start_time!), quart, { fonction_id, horairecode_id: quart.horairecode_id }),
  );
}

function sejoursCopies(
  db: Db,
  periode: Periode,
  values: Partial<Pick<Ft, 'fonction_id' | 'horairecode_id'>>,
) {
  const codes = {
    fonction_id: values.fonction_id ?? fonctionOf(db, periode.personneId),
    horairecode_id: values.horairecode_id ?? db.one('liste_rappel_param', {})?.horairecode_default_id ?? null,
  };
  return stays(db, periode).map((stay) => copiePresence(day(0, stay.start_time!), stay, codes));
}

/** Who is away after all, or has given her shift to somebody, may submit her hours without looking at them again. */
export function suivreHoraire(db: Db, { row, old }: Pick<Change<'horaire'>, 'row' | 'old'>): void {
  const { type, start_time } = row;
  if (type !== 0 || !start_time) return;
  for (const personneId of new Set([row.personne_id, old?.personne_id]))
    if (personneId) corriger(db, { personneId, start: start_time, end: start_time });
}

/** Her last day is often written down, or her file closed, when the next ones stand on her timesheet already. */
export function suivreDepart(db: Db, { row, old }: Pick<Change<'personne'>, 'row' | 'old'>): void {
  if (!old) return;
  const [first] = [row.date_depart, old.date_depart].filter((date) => date !== null).sort();
  if (row.date_depart !== old.date_depart) corrigerDepuis(db, row.id, day(1, first));
  else if (estFerme(row) !== estFerme(old)) corrigerDepuis(db, row.id, day(1));
}

/** What a model gives from today on; she may open her timesheet again when these days are over. */
export const suivreModele = (db: Db, personneId: string | null | undefined): void =>
  corrigerDepuis(db, personneId, day());

function corrigerDepuis(db: Db, personneId: string | null | undefined, start: string): void {
  if (!personneId) return;
  const rows = sql`personne_id = ${personneId} AND start_time >= ${start} ORDER BY start_time`;
  const noted = db.all('presence_ft', rows).at(-1)?.start_time;
  const end = [...reprises(db, { personneId, start }), noted ?? ''].sort().at(-1);
  if (end) corriger(db, { personneId, start, end });
}

/** The schedule says now what is right on these days: copies that nobody has touched follow it, also those of the past. */
function corriger(db: Db, periode: Periode): void {
  if (!notedDays(db, periode).size && !reprises(db, periode).length) return;
  const found = quartsCopies(db, periode);
  dropOutdated(db, periode, found, true);
  const dates = reprises(db, periode);
  fill(
    db,
    periode,
    found.filter(({ start_time }) => dates.includes(start_time)),
    { source: 'horaire', isCorrected: true },
  );
}

/** The open days of which the schedule has taken a copy back: a shift that is hers again after a mistake is paid too. */
const reprises = (
  db: Db,
  { personneId, start, end }: Pick<Periode, 'personneId' | 'start'> & Partial<Periode>,
): readonly string[] =>
  db
    .prepare(
      `SELECT date FROM _heures_copiees copie WHERE personne_id = ? AND heures = '' AND date >= ? AND date < ?
        AND NOT EXISTS (SELECT 1 FROM presence_ft_approbation
          WHERE personne_id = copie.personne_id AND date_debut <= copie.date AND date_fin >= copie.date)`,
    )
    .all(personneId, day(0, start), end ? day(1, end) : '9')
    .map(({ date }) => String(date));

/** A stay that was corrected since, or deleted, takes its copy along until somebody changes that. */
function dropCorrected(
  db: Db,
  periode: Periode,
  found: readonly Pick<Ft, 'start_time' | 'debut' | 'fin'>[],
): void {
  const stand = new Set(found.map((row) => `${row.start_time} ${hours(row)}`));
  for (const [date, rows] of notedDays(db, periode)) {
    if (!rows.every((row) => isUntouched(db, row, 'presence'))) continue;
    for (const row of rows) if (!stand.has(`${date} ${hours(row)}`)) drop(db, row);
  }
}

const markOf = (row: Partial<Ft>, source: Source): string =>
  source === 'horaire' ? valuesOf(row) : `${source} ${valuesOf(row)}`;

const isUntouched = (db: Db, row: Ft, source: Source): boolean =>
  !row.approuve_employe &&
  db.prepare('SELECT valeurs FROM _copie WHERE ligne = ?').get(row.id)?.['valeurs'] === markOf(row, source);

/** Takes a copy back: it may be made again. */
function drop(db: Db, { id, personne_id, start_time, ...row }: Ft): void {
  db.remove('presence_ft', { id });
  db.prepare('DELETE FROM _heures_copiees WHERE personne_id = ? AND date = ? AND heures = ?').run(
    personne_id,
    day(0, start_time!),
    hours(row),
  );
}

const notedDays = (db: Db, periode: Periode) =>
  Map.groupBy(ofType(rowsOf(db, periode), typeFt.employe), ({ start_time }) => day(0, start_time!));

/** A day copied from the schedule goes with it until somebody changes the copy: a leave granted later is no work. */
function dropOutdated(db: Db, periode: Periode, planned: readonly Partial<Ft>[], isCorrected = false): void {
  const remember = db.prepare("INSERT OR IGNORE INTO _heures_copiees VALUES (?, ?, '')");
  const { personneId: personne_id, start, end } = periode;
  const stored = new Set(
    db
      .all('horaire', sql`personne_id = ${personne_id} AND type = 0 AND ${within('start_time', start, end)}`)
      .map(({ start_time }) => day(0, start_time!)),
  );
  const ferie = codesOf(db)(codeFerie(db.all('horairecode'))?.id ?? null);
  const closed = joursFermes(db);
  const asPlanned = new Set(planned.map((row) => `${row.start_time} ${valuesOf(row)}`));
  for (const [date, rows] of notedDays(db, periode)) {
    if (!rows.every((row) => isUntouched(db, row, 'horaire'))) continue;
    // A model that is changed now says nothing of hours that were worked by it; a holiday that is entered late, or moved, does.
    const isMoved = ferie && closed.has(date) !== rows.some((row) => row.horairecode_id === ferie);
    if (date < day() && !stored.has(date) && !isMoved && !isCorrected) continue;
    for (const row of rows) {
      if (asPlanned.has(`${date} ${valuesOf(row)}`)) continue;
      drop(db, row);
      remember.run(personne_id, date);
    }
  }
}

/** All that an employee may change of a copied shift. */
export const valuesOf = (row: Partial<Ft>): string =>
  JSON.stringify([
    ...[hours({ debut: row.debut ?? null, fin: row.fin ?? null }), row.pause_non_remu ?? 0, row.statut],
    ...[row.horairecode_id, row.installation_id, row.fonction_id, row.note_employe || null],
  ]);
