import { droit, statutFt, typeFt } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { isPauseTropLongue } from '#domain/rules/durees';
import { erreursDe, messagePause } from '#domain/rules/feuilleTemps';
import { de, prenomNom } from '#domain/rules/noms';
import { periodePaie } from '#domain/rules/periodePaie';
import type { Change, Db } from '../db.ts';
import { bounded, check, day, rules, sql, within } from '../rules.ts';
import type { Session } from '../session.ts';
import type { Sql } from '../sql.ts';
import { refusApprobation } from './approbation.ts';
import { copieesLe, suivreHoraire } from './copie.ts';
import { submission } from './feuillesTemps.ts';
import { followPayroll, hours, isExported, isSamePay } from './paie.ts';
import { summaryOf } from './sommaire.ts';

type Ft = Row<'presence_ft'>;

/** A submitted timesheet is closed for the employee until a manager opens it again. */
export default rules((on) => {
  /** An employee's submission makes official rows; nothing else of hers touches them. */
  on.saved('presence_ft', ({ db, row, old, user, refuse }) => {
    if (!user || submitting.has(db) || isManager(db, user)) return;
    if ((old && old.type_ft !== typeFt.employe) || row.type_ft !== typeFt.employe) refuse(forManagers);
  });

  on.saved('presence_ft', ({ db, row, old, user, refuse }) => {
    if (!user) return;
    const rows = [row, old].filter((version) => version?.type_ft === typeFt.employe);
    if (rows.some((version) => submission(db, version!.personne_id, version!.start_time))) {
      refuse("La feuille de temps a été soumise. Il n'est pas possible d'effectuer de modification.");
    }
  });

  /** The next export tells payroll what has changed; it would never hear of a row that is gone. */
  on.saved('presence_ft', ({ db, row, old, state, user, refuse }) => {
    if (state !== 'Deleted') followPayroll(db, row, old);
    else if (user && row.type_ft === typeFt.officielle && isExported(row))
      refuse('Ces heures ont été exportées à la paie : elles peuvent être corrigées, mais pas supprimées.');
  });

  /** What the manager's editor has checked may have changed meanwhile. All that is approved together is judged once. */
  on.saved('presence_ft', ({ db, row, old, user, refuse }) => {
    if (!user || !isApproval({ row, old })) return;
    const last = (db.changes as readonly Change<'presence_ft'>[]).findLast(
      (change) =>
        change.type === 'presence_ft' && change.row.personne_id === row.personne_id && isApproval(change),
    );
    if (last?.row.id !== row.id) return;
    const { start, end } = periodePaie(db.one('liste_rappel_param', {}), row.start_time!);
    const refus = refusApprobation(db, {
      personneId: row.personne_id!,
      start: day(0, start),
      end: day(0, end),
    });
    if (refus) refuse(refus);
  });

  // All that the schedule of a day is made of: shifts, who is there, holidays and models.
  on.saved('horaire', ({ db, row, old, user }) => {
    // Without a row in its place, a model's shift is for whoever has the model.
    const modele = row.horaire_base_id ? db.one('horaire_base', { id: row.horaire_base_id }) : undefined;
    for (const id of new Set([row.personne_id, old?.personne_id, modele?.personne_generate_id]))
      for (const date of new Set([row.start_time, old?.start_time ?? row.start_time])) {
        suivreHoraire(db, id, date);
        if (user) direEcart(db, id, date);
      }
  });
  on.saved('personne', ({ db, row }) => suivreHoraire(db, row.id));
  on.saved('ferie', ({ db, row, old }) => {
    for (const date of new Set([row.date_ferie, old?.date_ferie]))
      for (const personneId of date ? copieesLe(db, date) : []) suivreHoraire(db, personneId, date);
  });
  on.saved('horaire_base', ({ db, row, old }) => {
    for (const id of new Set([row.personne_generate_id, old?.personne_generate_id])) suivreHoraire(db, id);
  });
  on.saved('horaire_base_modele', ({ db, row }) => {
    const { horaire_base_id } = row;
    // Once for all days of a model that are saved together.
    const last = (db.changes as readonly Change<'horaire_base_modele'>[]).findLast(
      (change) => change.type === 'horaire_base_modele' && change.row.horaire_base_id === horaire_base_id,
    );
    if (last?.row === row)
      suivreHoraire(db, db.one('horaire_base', { id: horaire_base_id })?.personne_generate_id);
  });

  /** Whoever corrects approved hours approves what they become. */
  on.saved('presence_ft', ({ row, old, user, refuse }) => {
    if (!user || !old || row.type_ft !== typeFt.officielle || !row.approuve_cpe || isSamePay(row, old))
      return;
    const [erreur] = erreursDe(row);
    if (erreur) refuse(erreur);
  });

  /** Nobody works twice at the same hours: two devices, or two people, may note the same day at once. */
  on.saved('presence_ft', ({ db, row, old, state, user, refuse }) => {
    const { personne_id, type_ft, statut, start_time, debut, fin, horairecode_id } = row;
    if (!user || state === 'Deleted' || statut !== statutFt.comptee || submitting.has(db)) return;
    const isSame = (one: Ft) =>
      hours(one) === hours(row) && one.horairecode_id === horairecode_id && one.statut === statut;
    if (
      !start_time ||
      !debut ||
      !fin ||
      (old && isSame(old) && day(0, old.start_time!) === day(0, start_time))
    )
      return;
    const ofDay = db.all(
      'presence_ft',
      sql`personne_id = ${personne_id} AND type_ft = ${type_ft} AND ${within('start_time', start_time, start_time)}`,
    );
    if (ofDay.filter(isSame).length > 1) refuse('Ces heures sont déjà inscrites ce jour-là.');
  });

  /** Copies are as they were planned. */
  on.saved('presence_ft', ({ row, old, state, user, refuse }) => {
    if (!user || state === 'Deleted' || row.statut !== statutFt.comptee || (row.imported && !old)) return;
    const isTooLong = (one: Ft) => isPauseTropLongue(one.debut, one.fin, one.pause_non_remu);
    if (isTooLong(row) && !(old && isTooLong(old))) refuse(messagePause, 'pause_non_remu');
  });

  // A pause below zero adds time.
  on.saved('presence_ft', bounded('pause_non_remu', -99, 99));
  on.saved('banque_calcul', bounded('multiple', 0));
  on.saved('banque', bounded('maximum', 0));

  on.asked('presence_ft', ({ parameters }) => {
    const given = check(parameters, { start: 'date?', end: 'date?', employeId: 'text?' });
    const period = within('start_time', given.start, given.end);
    const whose = given.employeId ? sql`personne_id = ${given.employeId}` : sql`TRUE`;
    return given.start
      ? sql`${whose} AND (${period} OR id IN (${counted(given.start, whose, !given.employeId)}))`
      : sql`${whose} AND ${period}`;
  });
});

/** A submitted day follows no longer: whoever plans it otherwise would believe that payroll hears of it. */
function direEcart(db: Db, personneId: string | null | undefined, date: string | null): void {
  if (!personneId || !date || !submission(db, personneId, date)) return;
  const { asPlanned, hasFt, hasHoraire } = summaryOf(db, { personneId, start: date, end: date });
  if (asPlanned || !(hasFt || hasHoraire)) return;
  const nom = prenomNom(db.one('personne', { id: personneId }));
  db.notices.add(
    `La feuille de temps ${de(nom)} est déjà soumise pour le ${date.slice(0, 10)} : elle garde ses heures.`,
  );
}

const isApproval = ({ row, old }: Pick<Change<'presence_ft'>, 'row' | 'old'>): boolean =>
  row.type_ft === typeFt.officielle && !!row.approuve_cpe && !old?.approuve_cpe;

/** Where a submission is being written. */
const submitting = new WeakSet<Db>();

/** Writes the rows of a submission, the official ones included. */
export function writeSubmission(db: Db, write: () => void): void {
  submitting.add(db);
  try {
    write();
    // The rules that close a timesheet are for what comes later.
    db.settle();
  } finally {
    submitting.delete(db);
  }
}

export const forManagers = 'Seuls les gestionnaires des feuilles de temps peuvent le faire.';

/** Managers of the timesheets hold both roles. */
export const isManager = (db: Db, { personneId }: Session): boolean =>
  db.all('role_personne', {
    personne_id: personneId,
    role_id: [droit.feuillesTemps, droit.gererFeuillesTemps],
  }).length === 2;

/**
 * Older rows that the hour banks need: a balance runs on from its date, not from the first day of the period that is
 * shown. The balances are those that hold on that day, or until it; who looks at everybody's banks sees the earlier ones
 * too.
 */
const counted = (start: string, whose: Sql, withEarlier: boolean) => sql`
  SELECT ft.id FROM (SELECT * FROM presence_ft WHERE ${whose}) ft
    JOIN educatrice_banque solde ON solde.personne_id = ft.personne_id
    JOIN banque_calcul calcul ON calcul.banque_id = solde.banque_id AND calcul.horairecode_id = ft.horairecode_id
  WHERE ft.statut = ${statutFt.comptee} AND ft.start_time < ${day(0, start)} AND date(ft.start_time) >= date(solde.date_solde)
    AND (${withEarlier} OR NOT EXISTS (
      SELECT 1 FROM educatrice_banque later
      WHERE later.personne_id = solde.personne_id AND later.banque_id = solde.banque_id
        AND later.date_solde > solde.date_solde AND later.date_solde < ${day(0, start)}))
    AND (ft.type_ft = ${typeFt.officielle} OR (ft.personne_id, date(ft.start_time)) NOT IN (
      SELECT personne_id, date(start_time) FROM presence_ft
      WHERE ${whose} AND type_ft = ${typeFt.officielle} AND personne_id IS NOT NULL AND start_time IS NOT NULL))`;
