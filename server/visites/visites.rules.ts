import type { Row } from '#domain/entities/index';
import { sansSignature } from '#domain/rules/rapports';
import type { Change, Db } from '../db.ts';
import { check, rules, sql, type Asked } from '../rules.ts';
import type { Sql } from '../sql.ts';
import { file } from './classement.ts';
import { letterAbout, missingAnswers } from './rapportsVisiteSignes.ts';

type Resultat = Row<'rapport_visite_resultat'>;

const archived = 1;

/** Visits of home daycares, inspections of installations, and their reports. */
export default rules((on) => {
  // An owner stays on the list when all reports are archived: the archives are reached through it.
  on.view(
    'C_rapport_visite_liste',
    `SELECT min(rowid) AS id, mf_id, installation_id,
       ifnull(max(CASE WHEN archived IS NOT ${archived} THEN date_rapport END), max(date_rapport)) AS date,
       sum(archived IS NOT ${archived}) AS compte,
       sum(archived IS NOT ${archived} AND ifnull(signature, '') <> '' AND document_id IS NULL) AS rebuild
     FROM rapport_visite_resultat GROUP BY mf_id, installation_id`,
  );
  on.asked('C_rapport_visite_liste', offline(takenOwners));
  on.asked('rapport_visite_resultat', offline(takenReports));
  const ofTakenReports = offline(
    (db) =>
      sql`rapport_visite_resultat_id IN (SELECT id FROM rapport_visite_resultat WHERE ${takenReports(db)})`,
  );
  on.asked('rapport_visite_resultat_detail', ofTakenReports);
  on.asked('rapport_visite_resultat_signature', ofTakenReports);

  // What was signed stays as both have read it, also for a colleague who still has the report open.
  on.saved('rapport_visite_resultat_detail', ({ db, row, old, state, user, refuse }) => {
    if (!user || (old && state === 'Modified' && !changed(row, old).length)) return;
    const reports = [row, old].flatMap((one) => one?.rapport_visite_resultat_id ?? []);
    if (!reports.some((id) => isClosed(db, id))) return;
    if (state === 'Deleted') refuse(signed);
    const { detail_code, detail_description, text_value, note } = row;
    const question = [detail_code, detail_description].filter(Boolean).join(' ');
    const answer = [text_value, note].filter(Boolean).join(' ');
    refuse(
      `Ce rapport est signé et ne change plus. Votre réponse à « ${question} » n'y est pas : « ${answer} ».`,
    );
  });
  // What was signed where there is no network holds as it was read there, whatever was written here meanwhile.
  on.saved('rapport_visite_resultat_detail', ({ db, row, old, state, user }) => {
    if (!user || state !== 'Modified' || !changed(row, old!).length) return;
    db.prepare('INSERT OR REPLACE INTO _reponse (ligne, par) VALUES (?, ?)').run(row.id, user.email);
  });
  on.holds('rapport_visite_resultat_detail', ({ db, outbox, rows }) => {
    const held = rows.filter(({ id }) => isSigned(db, id!));
    for (const [author, written] of Map.groupBy(held, ({ id }) => authorOf(db, id!)))
      if (author) outbox.send('email', author, letterAbout(missingAnswers(db, written)));
    return held;
  });
  on.saved('rapport_visite_resultat', ({ db, row, old, state, user, refuse }) => {
    if (!user || !old?.signature) return;
    const isOther = old.signature !== row.signature;
    if (isOther || (isClosed(db, row.id) && (state === 'Deleted' || changed(row, old).some(isRead))))
      refuse(signed);
  });
  on.saved('rapport_visite_resultat_signature', ({ db, old, user, refuse }) => {
    if (user && old && isClosed(db, old.rapport_visite_resultat_id)) refuse(signed);
  });

  // Archived by the one and signed by the other, it would stay without a PDF: lists of what is missing show no archives.
  on.saved('rapport_visite_resultat', ({ db, row, old, state, user, outbox }) => {
    if (!user || state === 'Deleted') return;
    if (row.archived !== archived || !row.signature || row.document_id) return;
    file({ db, user, outbox }, row, false);
    if (old?.archived !== archived) return;
    const text = `Le rapport « ${row.rapport_description} » a été archivé pendant que vous le remplissiez. Votre version signée est dans les archives.`;
    outbox.send('email', user.email, { subject: 'Rapport archivé entre-temps', text });
  });

  /** The calendar writes the home daycare as `rsg_id` and reads it as `mf_id`. */
  on.saved('visitemf', ({ db, row: { id, rsg_id, mf_id }, state }) => {
    if (state !== 'Deleted' && rsg_id && rsg_id !== mf_id) db.save('visitemf', { id, mf_id: rsg_id });
  });
});

const signed = "Ce rapport a été signé entre-temps. Le voici tel qu'il a été signé.";

const changed = <T extends object>(row: T, old: T): (keyof T)[] =>
  (Object.keys(row) as (keyof T)[]).filter((field) => row[field] !== old[field]);
/** Where a report is filed says nothing of the visit. */
const isRead = (field: keyof Resultat): boolean => field !== 'archived' && field !== 'document_id';

/** The last who has changed the answer. */
const authorOf = (db: Db, id: number) =>
  db.prepare('SELECT par FROM _reponse WHERE ligne = ?').get(id)?.['par'] as string | undefined;

/** Both have read the answer as this save has it. Where others had signed before, it is refused, and so nobody is asked. */
function isSigned(db: Db, id: number): boolean {
  const owner = db.one('rapport_visite_resultat_detail', { id })?.rapport_visite_resultat_id;
  const { signature = null } = db.one('rapport_visite_resultat', { id: owner }) ?? {};
  return (!!signature && signature !== sansSignature) || isClosed(db, owner!);
}

/** A report is closed by its signature, once what is being saved with it stands. */
function isClosed(db: Db, id: string | null): boolean {
  const first = db.changes.find(
    (change): change is Change<'rapport_visite_resultat'> =>
      change.type === 'rapport_visite_resultat' && (change.row as Resultat).id === id,
  );
  const before = first ? first.old : db.one('rapport_visite_resultat', { id });
  return !!before?.signature;
}

/** Queries for work without a connection get what was chosen for it. */
const offline =
  (taken: (db: Db) => Sql) =>
  ({ parameters, db }: Asked): Sql | undefined =>
    check(parameters, { offline: 'boolean?' }).offline ? taken(db) : undefined;

/**
 * Those of the chosen home daycares and installations. An office chooses homes alone, a centre its sites: of the others,
 * everything goes along.
 */
function takenOwners(db: Db): Sql {
  const homes = db.all('offline_param_mf', { copy_local: true }).map(({ mf_id }) => mf_id);
  const sites = db.all('offline_param_installation', { copy_local: true });
  const among = (owner: Sql, chosen: readonly unknown[]) =>
    chosen.length ? sql`(${owner} IS NULL OR ${owner} IN ${chosen})` : sql`TRUE`;
  const chosenSites = sites.map(({ installation_id }) => installation_id);
  return sql`${among(sql`mf_id`, homes)} AND ${among(sql`installation_id`, chosenSites)}`;
}

/** Archives stay on the server. */
const takenReports = (db: Db) => sql`${takenOwners(db)} AND archived IS NOT ${archived}`;
