import { statutPresence, typePersonne } from '../../domain/entities/codes.ts';
import type { Db } from '../db.ts';
import { joursEntente } from '../ententes.ts';
import { Paper } from '../paper.ts';
import { sql } from '../sql.ts';
import { day, monday } from '../time.ts';

type Groupes = readonly string[];
const jours = ['Lundi', 'Mardi', 'Mercredi', 'Jeudi', 'Vendredi'];

/** The children of each group and period of the day, with what was recorded from one day to another. */
function presencesOf(db: Db, debut: string, fin: string, groupes: Groupes) {
  const enfants = db.all(
    'personne',
    sql`personne_type_id = ${typePersonne.enfant} AND mf_id IN ${[...groupes]} ORDER BY sortable(nom), sortable(prenom)`,
  );
  const records = db.all(
    'presence_histo',
    sql`personne_id IN ${enfants.map(({ id }) => id)} AND start_time >= ${day(0, debut)}
      AND start_time < ${day(1, fin)} ORDER BY start_time`,
  );
  const services = db.all('service', sql`TRUE ORDER BY heure_debut`);
  return db.all('milieu_familial', sql`id IN ${[...groupes]} ORDER BY sortable(nom)`).map((groupe) => {
    const own = enfants.filter(({ mf_id }) => mf_id === groupe.id);
    const ids = new Set(own.map(({ id }) => id));
    return {
      ...{ nom: groupe.nom ?? '', enfants: own, services },
      records: records.filter(({ personne_id }) => ids.has(personne_id)),
    };
  });
}

/** How many came and how many were expected, period by period, in the week of a date. */
export function analysePresence(db: Db, date: string, groupes: Groupes): Buffer {
  const debut = monday(date);
  const fin = day(4, debut);
  const ententes = joursEntente(db, debut, fin).filter(({ code }) => code);
  const paper = new Paper()
    .title('Analyse des présences')
    .text(`Semaine du ${debut.slice(0, 10)} au ${fin.slice(0, 10)} : enfants présents / prévus`);
  for (const { nom, enfants, records, services } of presencesOf(db, debut, fin, groupes)) {
    const ids = new Set(enfants.map(({ id }) => id));
    const count = (service: number | null, i: number) => {
      const jour = day(i, debut);
      const present = records.filter(
        ({ statut, service_id, start_time }) =>
          statut === statutPresence.sejour && service_id === service && day(0, start_time!) === jour,
      );
      const expected = ententes.filter(
        ({ date: one, semaine, contrat }) =>
          one === jour && semaine.service_id === service && ids.has(contrat.personne_id),
      );
      return `${new Set(present.map(({ personne_id }) => personne_id)).size} / ${expected.length}`;
    };
    const rows = services.map(({ id, description }) => [description, ...jours.map((_, i) => count(id, i))]);
    paper.heading(`${nom} (${enfants.length})`).table(['Période', ...jours], rows);
  }
  return paper.bytes();
}

/** Who came on a date, with the hours of each period. */
export function sommairePresence(db: Db, date: string, groupes: Groupes): Buffer {
  const codes = new Map(db.all('horairecode').map(({ id, description }) => [id, description ?? '']));
  const clock = (time: string | null) => time?.slice(11, 16) ?? '';
  const paper = new Paper().title('Sommaire des présences').text(`Le ${date.slice(0, 10)}`);
  for (const { nom, enfants, records, services } of presencesOf(db, date, date, groupes)) {
    const rows = enfants.map((enfant) => [
      [enfant.nom, enfant.prenom].filter(Boolean).join(' '),
      ...services.map(({ id }) =>
        records
          .filter(({ personne_id, service_id }) => personne_id === enfant.id && service_id === id)
          .map((row) =>
            row.statut === statutPresence.sejour
              ? `${clock(row.start_time)} - ${clock(row.end_time)}`
              : codes.get(row.horairecode_id),
          )
          .join(', '),
      ),
    ]);
    paper.heading(nom).table(['Enfant', ...services.map(({ description }) => description ?? '')], rows);
  }
  return paper.bytes();
}
