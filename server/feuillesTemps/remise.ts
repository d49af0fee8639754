import { exportation, statutFt, typeFt } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { seTouchent } from '#domain/rules/durees';
import type { Db } from '../db.ts';
import { day, daysBetween } from '../time.ts';
import { copy, joursIntacts, type Source } from './copie.ts';
import { writeSubmission } from './feuillesTemps.rules.ts';
import { ofType, type Periode, rowsOf, submission } from './feuillesTemps.ts';
import { isExported, isSamePay } from './paie.ts';

type Ft = Row<'presence_ft'>;

/**
 * Closes the employee's rows of a period and takes them over into the official timesheet: what a manager has noted there
 * stays, but payroll may lack hours that she has added. Of a day that was given back to her after its export, her hours
 * take the place of what payroll has.
 */
export function submit(db: Db, periode: Periode, intacts: ReadonlySet<string> = new Set()): void {
  const { personneId: personne_id, start, end } = periode;
  // Employees choose where a period begins: some of its days may be closed already.
  const left = daysBetween(day(0, start), end)
    .map((date) => day(0, date))
    .filter((date) => !submission(db, personne_id, date));
  if (!left.length) return;
  const rows = rowsOf(db, periode);
  const [officials, own] = [typeFt.officielle, typeFt.employe].map((type) =>
    Map.groupBy(ofType(rows, type), ({ start_time }) => day(0, start_time!)),
  ) as [Map<string, Ft[]>, Map<string, Ft[]>];
  writeSubmission(db, () => {
    for (const date of left) {
      const [there, noted] = [officials.get(date) ?? [], own.get(date) ?? []];
      for (const row of noted) {
        if (!row.approuve_employe) db.save('presence_ft', { id: row.id, approuve_employe: true });
      }
      if (there.length && intacts.has(date)) continue;
      const counted = noted.filter(({ statut }) => statut === statutFt.comptee);
      if (isCorrected(db, { personne_id, date, noted })) replaceDay(db, there, counted);
      else if (there.every(isExported))
        for (const row of counted) if (!there.some((one) => seTouchent(one, row))) addOfficial(db, row);
    }
  });
  db.save('presence_ft_approbation', { personne_id, date_debut: day(0, start), date_fin: day(0, end) });
}

const addOfficial = (db: Db, row: Ft) =>
  db.save('presence_ft', {
    ...row,
    id: null,
    type_ft: typeFt.officielle,
    approuve_employe: true,
    approuve_cpe: false,
    export: exportation.non,
  });

/** Gives the official rows of a day the hours that its employee has noted now. The manager approves what changes. */
function replaceDay(db: Db, officials: readonly Ft[], own: readonly Ft[]): void {
  const left = new Set(officials.filter(({ statut }) => statut === statutFt.comptee));
  const take = (fits: (official: Ft) => boolean) => {
    const found = [...left].find(fits);
    if (found) left.delete(found);
    return found;
  };
  const same = own.map((row) => take((official) => isSamePay(official, row)));
  for (const [i, row] of own.entries()) {
    const official = same[i] ?? take((one) => seTouchent(one, row));
    if (!official) addOfficial(db, row);
    else {
      const { debut, fin, pause_non_remu, horairecode_id, installation_id, fonction_id, note_employe } = row;
      db.save('presence_ft', {
        id: official.id,
        note_employe,
        ...(!same[i] && {
          debut,
          fin,
          pause_non_remu,
          horairecode_id,
          installation_id,
          fonction_id,
          approuve_cpe: false,
        }),
      });
    }
  }
  for (const { id } of left) db.save('presence_ft', { id, statut: statutFt.retiree, approuve_cpe: false });
}

/** What an employee had of a day when she got it back. */
const rendu = { heures: 'heures', rien: '[]' };

/**
 * Whether an employee says anew what she has worked on a day that payroll has. Where she had noted nothing, and notes
 * nothing now, the manager alone has written it down: that stays paid.
 */
function isCorrected(
  db: Db,
  { personne_id, date, noted }: { personne_id: string; date: string; noted: readonly Ft[] },
): boolean {
  const found = db
    .prepare('DELETE FROM _rendu WHERE personne_id = ? AND date = ? RETURNING valeurs')
    .get(personne_id, date);
  return !!found && (noted.length > 0 || found['valeurs'] !== rendu.rien);
}

/**
 * Fills what is missing in a timesheet and submits it, also when its employee has submitted it with days missing. Of a day
 * that a manager has written, what was only copied for her says nothing.
 */
export function complete(db: Db, periode: Periode, sources: readonly Source[]): void {
  open(db, periode);
  for (const source of sources) copy(db, periode, source);
  submit(db, periode, joursIntacts(db, periode));
}

/** Several submissions may close parts of the period; what they close before and after it stays closed. */
function open(db: Db, { personneId: personne_id, start, end }: Periode): void {
  let found;
  while ((found = submission(db, personne_id, start, end))) {
    const { id, date_debut, date_fin } = found;
    db.remove('presence_ft_approbation', { id });
    if (date_debut! < day(0, start))
      db.save('presence_ft_approbation', { personne_id, date_debut, date_fin: day(-1, start) });
    if (date_fin! > day(0, end))
      db.save('presence_ft_approbation', { personne_id, date_debut: day(1, end), date_fin });
  }
}

/** Gives a timesheet back to its employee. What the manager did with it is lost, unless payroll has it already. */
export function reopen(db: Db, periode: Periode): void {
  open(db, periode);
  const rows = rowsOf(db, periode);
  const keep = db.prepare('INSERT OR IGNORE INTO _rendu (personne_id, date, valeurs) VALUES (?, ?, ?)');
  const own = new Set(ofType(rows, typeFt.employe).map(({ start_time }) => day(0, start_time!)));
  for (const row of rows) {
    const date = day(0, row.start_time!);
    if (row.type_ft === typeFt.employe) db.save('presence_ft', { id: row.id, approuve_employe: false });
    else if (isExported(row)) keep.run(periode.personneId, date, own.has(date) ? rendu.heures : rendu.rien);
    else db.remove('presence_ft', { id: row.id });
  }
}
