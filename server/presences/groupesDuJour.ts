import { codeJour, etat, statutPresence } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { estAVenir } from '#domain/rules/arriveeDepart';
import { nomPrenom } from '#domain/rules/noms';
import { clients } from '../accounts/clients.ts';
import type { Db } from '../db.ts';
import { type JourPrevu, expectedOn } from '../ententes/ententes.ts';
import { accord } from '../french.ts';
import { departures, enfantInscrit } from '../personnes/departs.ts';
import { periodeCourante } from './periodesEcole.ts';
import { sql } from '../sql.ts';
import { day, timeIn } from '../time.ts';

/** Name, arrival, departure, and where the child is. */
type Ligne = readonly [string, string, string, string];

export interface GroupeDuJour {
  readonly nom: string;
  readonly installation: string;
  /** How many are there now. */
  readonly here: number;
  readonly enfants: readonly Ligne[];
}

/** Who is there today, who is awaited and who is not, by installation and group: each child where she is now. */
export function groupesDuJour(db: Db): GroupeDuJour[] {
  const today = day();
  const records = Map.groupBy(
    db.all('presence_histo', sql`start_time >= ${today} AND start_time < ${day(1)} ORDER BY start_time`),
    ({ personne_id }) => personne_id,
  );
  const codes = new Map(db.all('horairecode').map(({ id, description }) => [id, description]));
  const prevus = expectedOn(db, today);
  const expected = new Set(prevus.map(({ contrat }) => contrat.personne_id));
  const placeOf = placesDuJour(db, prevus);
  const isGone = departures(db);
  // On the day of an evacuation nobody looks for a child who has left, or is still to come. Whoever has come is looked for,
  // also when the office has closed her file since.
  const isInCare = (enfant: Row<'personne'>) =>
    records.has(enfant.id) || (!isGone(enfant.id, today) && !estAVenir(enfant, today));

  const ligneOf = (enfant: Row<'personne'>): Ligne => {
    const own = records.get(enfant.id) ?? [];
    const stays = own.filter(({ statut }) => statut === statutPresence.sejour);
    // Whom her parents have confirmed is still on her way.
    const code = own.find(({ horairecode_id }) => horairecode_id !== codeJour.confirme)?.horairecode_id;
    const awaited = expected.has(enfant.id) ? `Pas encore arrivé${accord(enfant)}` : 'Sans horaire';
    const state = stays.length
      ? `${stays.some(({ end_time }) => !end_time) ? 'Présent' : 'Parti'}${accord(enfant)}`
      : (codes.get(code ?? null) ?? awaited);
    return [nomPrenom(enfant), timeIn(stays[0]?.start_time), timeIn(stays.at(-1)?.end_time), state];
  };

  const children = Map.groupBy(
    db
      .all(
        'personne',
        sql`${enfantInscrit} AND statut IS NOT ${etat.supprime} ORDER BY sortable(nom), sortable(prenom)`,
      )
      .filter(isInCare),
    placeOf,
  );
  const groupes = db.all('milieu_familial', sql`id IN ${[...children.keys()]} ORDER BY sortable(nom)`);
  const known = new Set(groupes.map(({ id }) => id));
  // Who has no group yet is in the house all the same.
  const others = [...children].flatMap(([id, some]) => (known.has(id) ? [] : some));
  const listes = [
    ...groupes.map(({ id, nom }) => ({ nom: nom ?? '', some: children.get(id)! })),
    ...(others.length ? [{ nom: 'Sans groupe', some: others }] : []),
  ];
  // Each building counts its own children: a badge may have brought one to another than her file says.
  const siteOf = ({ id, installation_id }: Row<'personne'>) =>
    records.get(id)?.at(-1)?.installation_id ?? installation_id;
  const sites = new Map(db.all('installation').map(({ id, nom }) => [id, nom]));
  return listes
    .flatMap(({ nom, some }) =>
      [...Map.groupBy(some, siteOf)].map(([site, own]) => {
        const enfants = own.map(ligneOf);
        const here = enfants.filter(([, , , state]) => state.startsWith('Présent')).length;
        return { nom, installation: sites.get(site!) ?? '', here, enfants };
      }),
    )
    .sort((a, b) => a.installation.localeCompare(b.installation, 'fr'));
}

/**
 * The group in which the attendance screen shows a child: that of her last move, else of her agreement. Where it is closed,
 * or a move names none, it is her own.
 */
function placesDuJour(
  db: Db,
  prevus: readonly JourPrevu[],
): (enfant: Pick<Row<'personne'>, 'id' | 'mf_id'>) => string | null {
  const groupes = db.all('milieu_familial', sql`ifnull(statut, ${etat.actif}) = ${etat.actif}`);
  const open = new Set(groupes.map(({ id }) => id));
  // At a school both are of one period.
  const isSchool = db.one('bureau_coord', { type: Number(clients.ecole.type) });
  const periode = isSchool && periodeCourante(db.all('service'));
  const isOfNow = ({ service_id }: Pick<Row<'presence_lieu'>, 'service_id'>) =>
    !periode || service_id === periode.id;
  const moves = db
    .all('presence_lieu', sql`date >= ${day()} AND date < ${day(1)} ORDER BY debut, id`)
    .filter(isOfNow);
  const agreed = prevus
    .filter(({ semaine }) => isOfNow(semaine))
    .map(({ contrat, semaine }) => [contrat.personne_id, semaine.mf_id ?? contrat.mf_id] as const)
    .filter(([, mf_id]) => mf_id);
  const places = new Map([
    ...agreed.reverse(),
    ...moves.map(({ personne_id, mf_id }) => [personne_id, mf_id] as const),
  ]);
  return ({ id, mf_id }) => {
    const place = places.get(id);
    return place && open.has(place) ? place : mf_id;
  };
}
