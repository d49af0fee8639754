import { alerte, etat, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { prenomNom } from '#domain/rules/noms';
import { estAVenir } from '#domain/rules/arriveeDepart';
import type { Db } from '../db.ts';
import { avant, delaiAlerte, rappelStatut } from '../dossiers/echeances.ts';
import type { Outbox } from '../outbox.ts';
import { prochaineFete } from '../personnes/anniversaires.ts';
import { estPartie } from '../personnes/employes.ts';
import { departures, enfantInscrit } from '../personnes/departs.ts';
import { parentsOf } from '../personnes/parents.ts';
import { sql } from '../sql.ts';
import { day, daysBetween } from '../time.ts';
import { alerter, textesDe } from './alertes.ts';

/** Something that falls due, and whom it is about. */
interface Echeance {
  readonly personne: Row<'personne'>;
  readonly date: string;
}

/** What falls due for each alert of this kind, near or far. */
const sources: Readonly<Record<number, (db: Db) => Echeance[]>> = {
  [alerte.anniversaire]: anniversaires,
  [alerte.entente]: ententes,
  [alerte.premiersSoins]: (db) => controles(db, 0),
  [alerte.empechement]: (db) => controles(db, 1),
};

/** What an alert has to tell today: what comes soon, and what has run out and is not renewed. */
function echeancesDe(db: Db, rappel_id: number): Echeance[] {
  const delai = delaiAlerte(db, rappel_id);
  return (sources[rappel_id]?.(db) ?? []).filter(({ date }) => rappelStatut(date, delai) > 0);
}

/** The next birthday of each child who will be here by then, and still is. */
export function anniversaires(db: Db): Echeance[] {
  const isGone = departures(db);
  return db
    .all('personne', sql`${enfantInscrit} AND date_naissance IS NOT NULL`)
    .map((personne) => ({ personne, date: prochaineFete(personne.date_naissance!) }))
    .filter(({ personne, date }) => !estAVenir(personne, date) && !isGone(personne.id, date));
}

/** Agreements that end while nothing follows them. */
function ententes(db: Db): Echeance[] {
  const isGone = departures(db);
  return db
    .all(
      'contrat',
      sql`date_fin >= ${day()} AND NOT EXISTS (SELECT 1 FROM contrat next
        WHERE next.personne_id = contrat.personne_id AND ifnull(next.date_fin, '9') > contrat.date_fin)`,
    )
    .flatMap(({ personne_id, date_fin }) => {
      const personne = db.one('personne', { id: personne_id });
      return personne && !isGone(personne_id, day(1, date_fin!)) ? { personne, date: day(0, date_fin!) } : [];
    });
}

const echeancesFiche = ['secourisme_date_reelle', 'empechement_date_reelle'] as const;

/**
 * First-aid certificates (0) and checks of impediments (1) of those who work here. For whoever belongs to a home daycare,
 * the dates of its file count.
 */
function controles(db: Db, type: 0 | 1): Echeance[] {
  const fiches = new Map(
    [...db.all('suivi_date_personne'), ...db.all('suivi_date_rsg')].map((fiche) => [
      fiche.personne_id,
      fiche[echeancesFiche[type]],
    ]),
  );
  const employes = db.all('employe_controle', { type }).filter(({ personne_id }) => !fiches.has(personne_id));
  const isClosed = closedHomes(db);
  return [
    ...[...fiches].filter(([id]) => !isClosed(id)),
    ...employes.map(({ personne_id, echeance }) => [personne_id, echeance] as const),
  ].flatMap(([id, echeance]) => {
    const personne = echeance && db.one('personne', { id });
    return personne && !estPartie(personne) ? { personne, date: day(0, echeance) } : [];
  });
}

/** Nobody closes the files of a household and its helpers one by one when its home daycare closes. */
function closedHomes(db: Db): (personneId: string | null) => boolean {
  const closed = new Set(db.all('milieu_familial', sql`statut <> ${etat.actif}`).map(({ id }) => id));
  return (personne_id) => {
    const links = [...db.all('personne', { id: personne_id }), ...db.all('personne_mf', { personne_id })];
    const homes = links.flatMap(({ mf_id }) => mf_id || []);
    return homes.length > 0 && homes.every((id) => closed.has(id));
  };
}

/** What the home page shows of the due dates that the client's alerts tell of. Birthdays have a list of their own there. */
export const listesEcheances = (db: Db) =>
  [alerte.entente, alerte.premiersSoins, alerte.empechement]
    .flatMap((rappel_id) => db.one('rappel_bc', { rappel_id }) ?? [])
    .filter(({ statut }) => statut)
    .map((setting) => ({
      description: setting.rappel_description ?? '',
      detail: echeancesDe(db, setting.rappel_id!)
        .sort((a, b) => a.date.localeCompare(b.date))
        .map(({ personne, date }) => {
          const { subject, message } = textesDe(setting, valuesOf(personne, date));
          return { destinataire: prenomNom(personne), titre: subject, echeance: date, message };
        }),
    }));

const valuesOf = (personne: Row<'personne'>, date: string) => ({
  nom: prenomNom(personne),
  date: date.slice(0, 10),
});

/** The alerts of a morning; `last` is the day on which they last left. */
export function sendAlerts(db: Db, outbox: Outbox, last: string | null): void {
  rappelerPuces(db, outbox, last);
  rappelerEcheances(db, outbox);
}

/** The day on which an alert last told of somebody's due date. */
export const rappelDe = (db: Db, rappel_id: number, personneId: string, date: string) =>
  db
    .prepare('SELECT envoi FROM _rappel WHERE rappel_id = ? AND personne_id = ? AND echeance = ?')
    .get(rappel_id, personneId, date)?.['envoi'] as string | undefined;

export const noterRappel = (db: Db, rappel_id: number, personneId: string, date: string): void =>
  void db
    .prepare('INSERT OR REPLACE INTO _rappel VALUES (?, ?, ?, ?)')
    .run(rappel_id, personneId, date, day());

/** Tells of each due date once, and again after the time that the alert names as its "Rappel"; of those of one day together. */
function rappelerEcheances(db: Db, outbox: Outbox): void {
  for (const { rappel_id, statut, unite_rappel_suivi, frequence_rappel_suivi } of db.all('rappel_bc')) {
    if (!statut || !rappel_id) continue;
    const again = avant(day(), { frequence: frequence_rappel_suivi, unite: unite_rappel_suivi || null });
    const due = echeancesDe(db, rappel_id).filter(({ personne, date }) => {
      const sent = rappelDe(db, rappel_id, personne.id!, date);
      return !sent || (unite_rappel_suivi && again && sent <= again);
    });
    for (const sameDay of Map.groupBy(due, ({ date }) => date).values()) {
      const nouvelles = sameDay.map(({ personne, date }) => ({
        values: valuesOf(personne, date),
        concernes: rappel_id === alerte.anniversaire ? educatricesOf(db, personne) : [personne],
      }));
      alerter({ db, outbox }, rappel_id, ...nouvelles);
    }
    for (const { personne, date } of due) noterRappel(db, rappel_id, personne.id!, date);
  }
}

const educatricesOf = (db: Db, { mf_id }: Row<'personne'>): Row<'personne'>[] =>
  mf_id ? db.all('personne', { personne_type_id: typePersonne.employe, statut: etat.actif, mf_id }) : [];

/** The longest time without a server after which forgotten badges are still worth a word. */
const oneWeek = 7;

/**
 * Tells parents and educators that a badge was not read, on the days since the last time: she was there by the
 * application alone, while others passed theirs at the boards of the same place.
 */
function rappelerPuces(db: Db, outbox: Outbox, last: string | null): void {
  const first = last && last > day(-oneWeek) ? last : day(last ? -oneWeek : -1);
  for (const date of daysBetween(first, day(-1)).map((moment) => day(0, moment))) {
    const arrivals = db.all('presence_debuts', { date });
    const read = new Set(
      [...arrivals, ...db.all('presence_fins', { date })].flatMap((punch) =>
        punch.puce_id ? punch.personne_id : [],
      ),
    );
    const withBoards = new Set(arrivals.flatMap((punch) => (punch.puce_id ? punch.installation_id : [])));
    const forgotten = arrivals.filter(
      (punch) => withBoards.has(punch.installation_id) && !read.has(punch.personne_id),
    );
    const ids = [...new Set(forgotten.map(({ personne_id }) => personne_id))];
    for (const personne of db.all('personne', sql`id IN ${ids} AND puce_id IS NOT NULL`)) {
      const isChild = personne.personne_type_id === typePersonne.enfant;
      alerter({ db, outbox }, isChild ? alerte.puceOublieeParent : alerte.puceOublieeEducatrice, {
        values: valuesOf(personne, date),
        concernes: isChild ? parentsOf(db, [personne.id!]) : [personne],
      });
    }
  }
}
