import { isAbsence, statutPresence, typeCode, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { type Comptage, tranchesDe } from '#domain/rules/analysePresences';
import { fermetureLe } from '#domain/rules/heuresOuverture';
import { habitudeCourante, habitudes } from './corrections.ts';
import { groupesAgeOf } from './groupesAge.ts';
import type { Db } from '../db.ts';
import { educatorsOf, estPartie } from '../personnes/employes.ts';
import { joursEntente, joursPrevus } from '../ententes/ententes.ts';
import { quartsOf } from '../horaires/quarts.ts';
import { lieuPrevu } from '../ententes/semainesEnfants.ts';
import { sql } from '../sql.ts';
import { day, daysBetween, now, seconds } from '../time.ts';

/** Somebody's stay on a day, in minutes since midnight. */
export interface Sejour {
  readonly personne: Row<'personne'>;
  readonly mf_id: string | null;
  /** Age group of a child. */
  readonly age: number | null;
  readonly debut: number;
  readonly fin: number;
}

export interface Journee {
  readonly date: string;
  readonly enfants: readonly Sejour[];
  readonly educatrices: readonly Sejour[];
}

const minutes = (time: string): number => Number(time.slice(11, 13)) * 60 + Number(time.slice(14, 16));

/**
 * Who was in an installation from one day to another, both included; from now on, who is planned there. Whoever is there
 * now leaves at the usual hour.
 */
export function journeesOf(
  db: Db,
  installationId: number,
  { debut, fin }: { readonly debut: string; readonly fin: string },
  comptage: Comptage,
): Journee[] {
  const dates = daysBetween(day(0, debut), fin).map((date) => day(0, date));
  const personnes = new Map(
    db
      .all('personne', { personne_type_id: [typePersonne.enfant, typePersonne.employe] })
      .map((personne) => [personne.id, personne]),
  );
  const ageOf = groupesAgeOf(db, comptage.modeGroupeAge === 1);
  const educators = educatorsOf(db);
  const usual = habitudes(db, day(1));
  const installation = db.one('installation', { id: installationId });
  const closing = (date: string) => seconds(fermetureLe(installation, date) ?? 'PT18H')!;
  const endOf = (personneId: string, arrival: number, date: string) =>
    Math.max(arrival, (usual.get(personneId)?.depart ?? closing(date)) / 60);

  // The file names the place of today, and some children spend some days at another one.
  const prevus = new Map(
    joursEntente(db, debut, fin)
      .filter(({ code }) => code)
      .map((jour) => [`${jour.date} ${jour.contrat.personne_id}`, jour]),
  );
  const placeOf = (enfant: Row<'personne'>, date: string) => {
    const prevu = prevus.get(`${date} ${enfant.id}`);
    return (prevu ? lieuPrevu(prevu, enfant) : enfant).installation_id;
  };

  const all = new Map(
    dates.map((date) => [date, { date, enfants: [] as Sejour[], educatrices: [] as Sejour[] }]),
  );
  const records = db.all(
    'presence_histo',
    sql`statut = ${statutPresence.sejour} AND start_time >= ${day(0, debut)} AND start_time < ${day(1, fin)}
      ORDER BY start_time`,
  );
  for (const row of records) {
    const personne = personnes.get(row.personne_id);
    if (!personne) continue;
    const date = day(0, row.start_time!);
    const arrival = minutes(row.start_time!);
    const isNow = !row.end_time && date === day();
    const end = row.end_time
      ? minutes(row.end_time)
      : Math.max(endOf(personne.id!, arrival, date), isNow ? minutes(now()) : 0);
    const sejour = { personne, mf_id: row.mf_id ?? personne.mf_id, debut: arrival, fin: end };
    const atReader = row.installation_puce_id ?? row.installation_id;
    if (personne.personne_type_id === typePersonne.enfant) {
      const place = comptage.modeInstallation === 1 ? atReader : placeOf(personne, date);
      if (place === installationId) all.get(date)!.enfants.push({ ...sejour, age: ageOf(personne, date) });
    } else if (atReader === installationId && educators.has(personne.id!)) {
      all.get(date)!.educatrices.push({ ...sejour, age: null });
    }
  }

  const planned = dates.filter((date) => date >= day());
  if (planned.length) {
    const [first, last] = [planned[0]!, planned.at(-1)!];
    const isSettled = settled(db, first, last);
    const { intervalMinute: step } = comptage;
    const next = (Math.floor(minutes(now()) / step) + 1) * step;
    // Of today, only the slots still to come are a plan.
    const add = (date: string, who: 'enfants' | 'educatrices', sejour: Sejour) => {
      const debut = date === day() ? Math.max(sejour.debut, next) : sejour.debut;
      if (debut < sejour.fin && !isSettled(sejour.personne.id, date))
        all.get(date)?.[who].push({ ...sejour, debut });
    };
    for (const jour of joursPrevus(db, first, last)) {
      const personne = personnes.get(jour.contrat.personne_id);
      if (!personne) continue;
      const { installation_id, mf_id } = lieuPrevu(jour, personne);
      if (installation_id !== installationId) continue;
      const { arrivee, depart } = usual.get(personne.id!) ?? habitudeCourante;
      const age = ageOf(personne, jour.date);
      add(jour.date, 'enfants', { personne, mf_id, age, debut: arrivee / 60, fin: depart / 60 });
    }
    for (const { date, ...sejour } of quartsDe(db, installationId, first, last))
      add(date, 'educatrices', sejour);
  }
  return [...all.values()];
}

/** Who needs no plan on a day any more: she has come already, or stays away. */
function settled(db: Db, first: string, last: string): (id: string | null, date: string) => boolean {
  const known = new Set(
    db
      .all('presence_histo', sql`start_time >= ${day()} AND start_time < ${day(1)}`)
      .map(({ personne_id }) => `${personne_id} ${day()}`),
  );
  const daysOfChildren = db.all(
    'horaire',
    sql`type = 0 AND start_time >= ${first} AND start_time < ${day(1, last)}
      AND personne_id IN (SELECT id FROM personne WHERE personne_type_id = ${typePersonne.enfant})`,
  );
  for (const { personne_id, start_time, horairecode_id } of daysOfChildren)
    if (isAbsence(horairecode_id)) known.add(`${personne_id} ${day(0, start_time!)}`);
  return (id, date) => known.has(`${id} ${date}`);
}

/** The planned shifts of the educators who will be there: neither on leave nor gone for good. */
export function quartsDe(
  db: Db,
  installationId: number,
  debut: string,
  fin: string,
): (Sejour & { readonly date: string })[] {
  const educators = educatorsOf(db);
  const personnes = new Map(
    db.all('personne', { personne_type_id: typePersonne.employe }).map((one) => [one.id, one]),
  );
  const absences = new Set(db.all('horairecode', { type: typeCode.absence }).map(({ id }) => id));
  return quartsOf(db, debut, fin).flatMap((quart) => {
    const personne = personnes.get(quart.personne_id);
    if (!personne || quart.ferme || !quart.debut || !quart.fin || !educators.has(personne.id!)) return [];
    if (absences.has(quart.horairecode_id) || estPartie(personne, quart.start_time!)) return [];
    if ((quart.installation_id ?? personne.installation_id) !== installationId) return [];
    return {
      personne,
      mf_id: quart.mf_id,
      age: null,
      date: day(0, quart.start_time!),
      debut: minutes(quart.debut),
      fin: minutes(quart.fin),
    };
  });
}

/** How many are there in each slot. Two stays that meet in one slot are one person. */
export function compter(sejours: readonly Sejour[], slots: readonly number[], comptage: Comptage): number[] {
  const counts = slots.map(() => 0);
  const until = new Map<string | null, number>();
  for (const sejour of sejours) {
    const [first, end] = tranchesDe(sejour, comptage);
    const { id } = sejour.personne;
    const start = Math.max(first, until.get(id) ?? 0);
    until.set(id, Math.max(end, until.get(id) ?? 0));
    for (
      let i = Math.max(0, Math.ceil((start - slots[0]!) / comptage.intervalMinute));
      i < slots.length && slots[i]! < end;
      i++
    )
      counts[i]!++;
  }
  return counts;
}
