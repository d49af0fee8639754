import { statutFt, typeFt } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { copieHoraire, copiePresence, seuleFonction } from '#domain/rules/feuilleTemps';
import type { Db } from '../db.ts';
import { modelesLe, quartsDesModeles } from '../horaires/quarts.ts';
import { day, daysBetween } from '../time.ts';
import { ofType, type Periode, planned, rowsOf, stays } from './feuillesTemps.ts';
import { hours } from './paie.ts';

type Ft = Row<'presence_ft'>;
export type Source = 'horaire' | 'presence';
type Copie = ReturnType<typeof copieHoraire<string>> | ReturnType<typeof copiePresence<string>>;
type Codes = Partial<Pick<Ft, 'fonction_id' | 'horairecode_id'>>;

/**
 * Copies the schedule or the recorded presences into the employee's timesheet. A copied day says what they say, until she
 * changes or submits it. Nothing is added to what she has noted otherwise, and a shift that she has removed from a day does
 * not come back; only when she asks herself (`again`) is a day filled on which she has struck out all.
 */
export function copy(
  db: Db,
  periode: Periode,
  source: Source,
  { again = false, ...codes }: Codes & { readonly again?: boolean } = {},
): void {
  const isEmpty = (rows: readonly Ft[]) => rows.every(({ statut }) => again && statut !== statutFt.comptee);
  const dates = daysBetween(day(0, periode.start), periode.end).map((date) => day(0, date));
  copyDays(db, periode, { source, codes, dates, isEmpty });
}

/** The schedule has changed, and with it the days that are copied from it. */
export function suivreHoraire(db: Db, personneId: string | null | undefined, date?: string | null): void {
  const found = db
    .prepare(
      `SELECT date FROM _jour_copie WHERE personne_id = ? AND source = 'horaire' AND date = ifnull(?, date)
        AND (date >= ? OR modeles IS NOT NULL) ORDER BY date`,
    )
    .all(personneId ?? null, date ? day(0, date) : null, day());
  const dates = found.map((one) => String(one['date']));
  if (!dates.length) return;
  const periode = { personneId: personneId!, start: dates[0]!, end: dates.at(-1)! };
  copyDays(db, periode, { source: 'horaire', dates, isEmpty: () => false });
}

/** Whose timesheet has a copy of the schedule of a day. */
export const copieesLe = (db: Db, date: string): readonly string[] =>
  db
    .prepare("SELECT personne_id FROM _jour_copie WHERE date = ? AND source = 'horaire'")
    .all(day(0, date))
    .map(({ personne_id }) => String(personne_id));

function copyDays(
  db: Db,
  periode: Periode,
  {
    source,
    codes = {},
    dates,
    isEmpty,
  }: {
    readonly source: Source;
    readonly codes?: Codes;
    readonly dates: readonly string[];
    readonly isEmpty: (rows: readonly Ft[]) => boolean;
  },
): void {
  const { personneId: personne_id } = periode;
  const made = copiesDe(db, periode, source);
  const isPlan = source === 'horaire';
  const modeles = isPlan ? quartsDesModeles(db, periode.start, periode.end, personne_id) : [];
  const fonction_id = codes.fonction_id ?? fonctionOf(db, personne_id);
  const found = isPlan ? quartsCopies(db, periode) : sejoursCopies(db, periode, codes.horairecode_id);
  const fresh = Map.groupBy<string, Copie>(found, ({ start_time }) => start_time);
  const noted = Map.groupBy(ofType(rowsOf(db, periode), typeFt.employe), (row) => day(0, row.start_time!));
  // What the models gave on a day that is over stays known without them.
  const keep = db.prepare(
    `INSERT INTO _jour_copie VALUES (?, ?, ?, ?, ?) ON CONFLICT DO UPDATE SET copies = excluded.copies,
      modeles = iif(date < ?, ifnull(excluded.modeles, modeles), excluded.modeles)`,
  );
  const closed = db.all('presence_ft_approbation', { personne_id });
  const isClosed = (date: string) =>
    closed.some(({ date_debut, date_fin }) => date_debut! <= date && date <= date_fin!);
  for (const date of dates) {
    const own = noted.get(date) ?? [];
    const isNew = !isClosed(date) && isEmpty(own);
    const [rows, copies] = isNew ? [[], {}] : [own, { ...made.get(date) }];
    const isFollowed =
      !isClosed(date) &&
      followDay(db, { personne_id, fonction_id }, { rows, copies, fresh: fresh.get(date) ?? [] });
    if (!isFollowed && !made.has(date)) continue;
    // Of a day that nobody had planned, a model that comes late has still to tell.
    const isPlanned = Object.keys(copies).length || modelesLe(db, personne_id, date).length;
    const given = isPlanned ? modeles.filter(({ start_time }) => start_time === date) : null;
    keep.run(personne_id, source, date, JSON.stringify(copies), given && JSON.stringify(given), day());
  }
}

/**
 * Makes the copies of a day what they would be now. Where nothing says as what she works, `fonction_id` is for new ones:
 * others keep theirs. False: she has noted something else there.
 */
function followDay(
  db: Db,
  { personne_id, fonction_id }: Pick<Ft, 'personne_id' | 'fonction_id'>,
  {
    rows,
    copies,
    fresh,
  }: {
    readonly rows: readonly Ft[];
    readonly copies: Record<string, Copie>;
    readonly fresh: readonly Copie[];
  },
): boolean {
  const isCopy = (row: Ft) =>
    !row.approuve_employe &&
    (isAsMade(row, copies[row.id!]) || (row.imported && fresh.some((one) => isAsMade(row, one))));
  if (!rows.every(isCopy)) return false;
  // Timesheets by lines delete what an employee removes of a day; the dialog of a day may have copied it anew.
  const [made, there] = [Object.values(copies).map(hours), rows.map(hours)];
  const isRemoved = (one: Copie) => made.includes(hours(one)) && !there.includes(hours(one));
  const keyOf = (one: Pick<Ft, 'debut' | 'fin' | 'horairecode_id'>) => `${hours(one)} ${one.horairecode_id}`;
  const wanted = new Map(fresh.filter((one) => !isRemoved(one)).map((one) => [keyOf(one), one]));
  for (const row of rows) {
    const one = wanted.get(keyOf(row));
    if (isAsMade(row, one)) {
      copies[row.id!] ??= one!;
      wanted.delete(keyOf(row));
    } else {
      delete copies[row.id!];
      db.remove('presence_ft', { id: row.id });
    }
  }
  for (const one of wanted.values()) {
    const copie = { ...one, fonction_id: one.fonction_id ?? fonction_id };
    copies[db.save('presence_ft', { ...copie, personne_id }).id!] = copie;
  }
  return true;
}

/** The days on which a timesheet has just what was copied into it: its employee has said nothing of them. */
export function joursIntacts(db: Db, periode: Periode): ReadonlySet<string> {
  const own = Map.groupBy(ofType(rowsOf(db, periode), typeFt.employe), (row) => day(0, row.start_time!));
  const copied = [copiesDe(db, periode, 'horaire'), copiesDe(db, periode, 'presence')];
  const isIntact = ([date, rows]: readonly [string, readonly Ft[]]) =>
    copied.some((days) => {
      const copies = days.get(date) ?? {};
      return (
        rows.length === Object.keys(copies).length && rows.every((row) => isAsMade(row, copies[row.id!]))
      );
    });
  return new Set([...own].filter(isIntact).map(([date]) => date));
}

const isAsMade = (row: Ft, one: Copie | undefined): boolean =>
  !!one && valuesOf({ ...one, fonction_id: one.fonction_id ?? row.fonction_id }) === valuesOf(row);

/** The copies of each day as they were made, by their numbers. */
const copiesDe = (
  db: Db,
  { personneId, start, end }: Periode,
  source: Source,
): ReadonlyMap<string, Readonly<Record<string, Copie>>> =>
  new Map(
    db
      .prepare('SELECT * FROM _jour_copie WHERE personne_id = ? AND source = ? AND date BETWEEN ? AND ?')
      .all(personneId, source, day(0, start), day(0, end))
      .map(({ date, copies }) => [String(date), JSON.parse(String(copies)) as Record<string, Copie>]),
  );

const fonctionOf = (db: Db, personne_id: string): number | null =>
  seuleFonction(db.all('educatrice_fonction', { personne_id }).map(({ fonction_id }) => fonction_id));

const quartsCopies = (db: Db, periode: Periode) =>
  planned(db, periode).map((quart) =>
    copieHoraire(day(0, quart.start_time!), quart, {
      fonction_id: null,
      horairecode_id: quart.horairecode_id,
    }),
  );

function sejoursCopies(db: Db, periode: Periode, code: number | null | undefined) {
  const horairecode_id = code ?? db.one('liste_rappel_param', {})?.horairecode_default_id ?? null;
  return stays(db, periode).map((stay) =>
    copiePresence(day(0, stay.start_time!), stay, { fonction_id: null, horairecode_id }),
  );
}

/** All that an employee may change of a copied shift. */
const valuesOf = (row: Partial<Ft>): string =>
  JSON.stringify([
    ...[hours({ debut: row.debut ?? null, fin: row.fin ?? null }), row.pause_non_remu ?? 0, row.statut],
    ...[row.horairecode_id, row.installation_id, row.fonction_id, row.note_employe || null],
  ]);
