/*
 * Builds two printed attendance reports for groups of children: present against expected for the
 * weekdays of a week, and the recorded hours of one day. Both start from presencesOf, which ties
 * planned days and records to their child, sorts them into groups and returns an entry for each
 * group with its periods, children and rows. The reports then filter those rows by period, and by
 * day or child, to fill their tables.
 */
import { etat, statutPresence, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { nomPrenom } from '#domain/rules/noms';
import type { Db } from '../db.ts';
import { joursEntente, joursFermes, joursPrevus } from '../ententes/ententes.ts';
import { Paper } from '../paper/paper.ts';
import { periodesOrdonnees } from './periodesEcole.ts';
import { lieuPrevu } from '../ententes/semainesEnfants.ts';
import { sql } from '../sql.ts';
import { day, monday, timeIn } from '../time.ts';

type Groupes = readonly string[];
const jours = ['Lundi', 'Mardi', 'Mercredi', 'Jeudi', 'Vendredi'];

/**
 * The children of each group and period of the day, with what was planned and recorded from one day to another. Every day
 * counts for the group in which the child was then: some change classes, others have left.
 */
export function presencesOf(db: Db, debut: string, fin: string, groupes: Groupes) {
  // Planned days and records share the one object of each child, which lets Set and === tell
  // children apart later. A row whose person is not in this map drops out.
  const enfants = new Map(
    db
      .all('personne', { personne_type_id: typePersonne.enfant })
      .map((enfant) => [enfant.id, enfant] as const),
  );
  const closed = joursFermes(db);
  // Days of an agreement without a code are kept, unless closed, so that their children are
  // listed. They do not count as expected and do not bring in a period.
  const free = joursEntente(db, debut, fin).filter(({ date, code }) => !code && !closed.has(date));
  const prevues = [...free, ...joursPrevus(db, debut, fin)].flatMap((jour) => {
    const enfant = enfants.get(jour.contrat.personne_id);
    if (!enfant) return [];
    const { date, code, semaine } = jour;
    return { enfant, date, code, service_id: semaine.service_id, mf_id: lieuPrevu(jour, enfant).mf_id };
  });
  // The whole day of fin is included. The order by start time carries through to the hours within
  // a cell of the summary.
  const records = db
    .all(
      'presence_histo',
      sql`start_time >= ${day(0, debut)} AND start_time < ${day(1, fin)} ORDER BY start_time`,
    )
    .flatMap((record) => {
      const enfant = enfants.get(record.personne_id);
      // A record that names no group counts for the group that the child has now.
      return enfant ? { ...record, enfant, mf_id: record.mf_id ?? enfant.mf_id } : [];
    });
  const used = new Set(
    [...prevues.filter(({ code }) => code), ...records].map(({ service_id }) => service_id),
  );
  // A period without a start hour gets a place only if a record or a planned day with a code uses
  // it.
  const services = periodesOrdonnees(db).filter(({ id, heure_debut }) => heure_debut || used.has(id));
  const all = db.all('milieu_familial', sql`TRUE ORDER BY sortable(nom)`);
  const known = new Set(all.map(({ id }) => id));
  const isChosen = (id: string | null) => groupes.includes(id!);
  const isClosed = ({ statut }: Row<'milieu_familial'>) => (statut ?? etat.actif) !== etat.actif;
  const listed = all.filter((groupe) => isChosen(groupe.id) || isClosed(groupe));
  // Whoever lacks a group, or was in a class that is closed since, is in none that can be chosen, and may not go missing.
  return [...listed, { id: null, nom: 'Sans groupe' }].flatMap(({ id, nom }) => {
    // A group id that is not in milieu_familial is treated as null and falls under 'Sans groupe'.
    const isHere = ({ mf_id }: { mf_id: string | null }) => (known.has(mf_id) ? mf_id : null) === id;
    const own = { prevues: prevues.filter(isHere), records: records.filter(isHere) };
    const enfants = [...new Set([...own.prevues, ...own.records].map(({ enfant }) => enfant))];
    // A chosen group is shown even when empty; a closed one that was not chosen and 'Sans groupe'
    // need at least one child.
    return isChosen(id) || enfants.length
      ? { nom: nom ?? '', services, enfants: enfants.sort(byName), ...own }
      : [];
  });
}

const byName = (a: Row<'personne'>, b: Row<'personne'>) => nomPrenom(a).localeCompare(nomPrenom(b), 'fr');

/** How many came and how many were expected, period by period, in the week of a date. */
export function analysePresence(db: Db, date: string, groupes: Groupes): Promise<Buffer> {
  const debut = monday(date);
  const fin = day(4, debut);
  const paper = new Paper().title(
    'Analyse des présences',
    `Semaine du ${debut.slice(0, 10)} au ${fin.slice(0, 10)} : enfants présents / prévus`,
  );
  for (const { nom, enfants, prevues, records, services } of presencesOf(db, debut, fin, groupes)) {
    const count = (service: number | null, i: number) => {
      const jour = day(i, debut);
      const present = records.filter(
        ({ statut, service_id, start_time }) =>
          statut === statutPresence.sejour && service_id === service && day(0, start_time!) === jour,
      );
      const expected = prevues.filter(
        ({ date: one, code, service_id }) => code && one === jour && service_id === service,
      );
      // Two stays of one child in the same period count once, while each planned row counts: three
      // stays of two children against five planned rows print 2 / 5.
      return `${new Set(present.map(({ enfant }) => enfant)).size} / ${expected.length}`;
    };
    // The index of a weekday is its distance from Monday, so count(id, 4) is for Friday.
    const rows = services.map(({ id, description }) => [description, ...jours.map((_, i) => count(id, i))]);
    paper.heading(`${nom} (${enfants.length})`).table(['Période', ...jours], rows);
  }
  return paper.printed();
}

/** Who came on a date, with the hours of each period. */
export function sommairePresence(db: Db, date: string, groupes: Groupes): Promise<Buffer> {
  const codes = new Map(db.all('horairecode').map(({ id, description }) => [id, description ?? '']));
  const paper = new Paper().title('Sommaire des présences', `Le ${date.slice(0, 10)}`);
  for (const { nom, enfants, records, services } of presencesOf(db, date, date, groupes)) {
    // A cell joins what the child has in that period: hours for a stay, otherwise the description
    // of the code. With no record it is empty.
    const rows = enfants.map((enfant) => [
      nomPrenom(enfant),
      ...services.map(({ id }) =>
        records
          .filter((record) => record.enfant === enfant && record.service_id === id)
          .map((row) =>
            row.statut === statutPresence.sejour
              ? `${timeIn(row.start_time)} - ${timeIn(row.end_time)}`
              : codes.get(row.horairecode_id),
          )
          .join(', '),
      ),
    ]);
    paper.heading(nom).table(['Enfant', ...services.map(({ description }) => description ?? '')], rows);
  }
  return paper.printed();
}
