import type { Row } from '#domain/entities/index';
import {
  type Analyse,
  type Comptage,
  educatricesRequises,
  type JourAnalyse,
  type Regroupement,
  tranchesDe,
} from '#domain/rules/analysePresences';
import { nomPrenom } from '#domain/rules/noms';
import { compter, type Journee, journeesOf, type Sejour } from './comptePresences.ts';
import type { Db } from '../db.ts';
import { joursFermes } from '../ententes/ententes.ts';
import { sql } from '../sql.ts';
import { clock, seconds } from '../time.ts';

const dayNames = ['Dimanche', 'Lundi', 'Mardi', 'Mercredi', 'Jeudi', 'Vendredi', 'Samedi'];
export const usualRatio = 8;
export type Vue = 'sommaire' | 'ages' | 'groupes';

export interface Demande {
  readonly installationId: number;
  readonly debut: string;
  readonly fin: string;
  readonly comptage: Comptage;
}

/** The children of each slot against the educators that they take, in the rows of a view. */
export function analyser(db: Db, { installationId, debut, fin, comptage }: Demande, vue: Vue): Analyse {
  const installation = db.one('installation', { id: installationId });
  const every = journeesOf(db, installationId, { debut, fin }, comptage);
  const jours = every.filter(
    ({ date, enfants }) =>
      ![0, 6].includes(new Date(date).getDay()) || installation?.weekend || enfants.length,
  );
  const slots = slotsOf(installation, jours, comptage);
  const declared = baseOf(db, installationId);
  const fermes = joursFermes(db);
  const ages = db.all('groupe_age', sql`TRUE ORDER BY age_min`);
  const rowsOf = (fits: (sejour: Sejour) => boolean) =>
    jours.map((jour) => {
      // Nobody is at work on a holiday.
      const base: Base = fermes.has(jour.date) ? () => 0 : declared;
      return rowOf({ jour, slots, comptage, ages, base, fits });
    });
  return {
    Regroupements: regroupementsOf(db, vue, { jours, ages, rowsOf, slots, comptage }),
    startMinutes: slots[0]!,
    endMinutes: slots.at(-1)!,
  };
}

interface Grille {
  readonly jours: readonly Journee[];
  readonly ages: readonly Row<'groupe_age'>[];
  readonly slots: readonly number[];
  readonly comptage: Comptage;
  readonly rowsOf: (fits: (sejour: Sejour) => boolean) => JourAnalyse[];
}

function regroupementsOf(db: Db, vue: Vue, grille: Grille): Regroupement[] {
  const { jours, ages, rowsOf, slots, comptage } = grille;
  if (vue !== 'sommaire') {
    const keyOf = ({ age, mf_id }: Sejour) => (vue === 'ages' ? age : mf_id);
    const present = new Set(jours.flatMap(({ enfants }) => enfants.map(keyOf)));
    const groupes =
      vue === 'ages'
        ? ages.map(({ id, description: nom }) => ({ id, nom }))
        : db.all('milieu_familial', sql`id IN ${[...present]} ORDER BY sortable(nom)`);
    // Every child stands somewhere, also before the office has given her a group.
    const sans = { id: null, nom: vue === 'ages' ? "Sans groupe d'âge" : 'Sans groupe' };
    return [...groupes, ...(present.has(null) ? [sans] : [])].map(({ id, nom }, Order) => ({
      Id: `${id}`,
      Description: nom ?? '',
      Order,
      Days: rowsOf((sejour) => keyOf(sejour) === id),
    }));
  }
  const educatrices = jours.map((jour) => {
    const counts = compter(jour.educatrices, slots, comptage);
    return dayRow(jour.date, slots, (i) => ({
      Presence: counts[i]!,
      Requise: 0,
      EducatricePresence: counts[i]!,
      EducatricePresenceBase: 0,
    }));
  });
  return [
    { Id: 'S', Description: 'Enfants', Order: 0, Days: rowsOf(() => true) },
    { Id: 'EDUC', Description: 'Éducatrices', Order: 1, Days: educatrices },
  ];
}

type Compte = Omit<JourAnalyse['Times'][number], 'Time' | 'TimeDesc'>;
export function dayRow(date: string, slots: readonly number[], count: (slot: number) => Compte): JourAnalyse {
  const weekday = new Date(date).getDay();
  return {
    Date: date,
    Day: weekday || 7,
    DayDesc: dayNames[weekday]!,
    GroupeAge: 0,
    Times: slots.map((Time, i) => ({ Time, TimeDesc: clock(Time), ...count(i) })),
  };
}

interface Rangee extends Pick<Grille, 'slots' | 'comptage' | 'ages'> {
  readonly jour: Journee;
  readonly base: Base;
  readonly fits: (sejour: Sejour) => boolean;
}

function rowOf({ jour, slots, comptage, ages, base, fits }: Rangee): JourAnalyse {
  const enfants = jour.enfants.filter(fits);
  const present = compter(enfants, slots, comptage);
  const educatrices = compter(jour.educatrices, slots, comptage);
  const byAge = [...Map.groupBy(enfants, ({ age }) => age)].map(([age, own]) => ({
    ratio: ages.find(({ id }) => id === age)?.ratio || usualRatio,
    counts: compter(own, slots, comptage),
  }));
  const weekday = new Date(jour.date).getDay();
  return dayRow(jour.date, slots, (i) => ({
    Presence: present[i]!,
    Requise: educatricesRequises(byAge.map(({ ratio, counts }) => ({ ratio, enfants: counts[i]! }))),
    EducatricePresence: educatrices[i]!,
    EducatricePresenceBase: base(weekday, slots[i]!),
  }));
}

/** From opening to closing, further where somebody came earlier or stayed longer. */
function slotsOf(
  installation: Row<'installation'> | undefined,
  jours: readonly Journee[],
  comptage: Comptage,
): number[] {
  const hours = (time: string | null | undefined, usual: number) =>
    (seconds(time ?? '') ?? usual * 3600) / 60;
  const limits = jours
    .flatMap(({ enfants, educatrices }) => [...enfants, ...educatrices])
    .map((sejour) => tranchesDe(sejour, comptage));
  const first = limits.reduce(
    (least, [start]) => Math.min(least, start),
    hours(installation?.heure_ouverture, 7),
  );
  const last = limits.reduce(
    (most, [, end]) => Math.max(most, end - comptage.intervalMinute),
    hours(installation?.heure_fermeture, 18),
  );
  const from = Math.max(0, Math.floor(first / 15) * 15);
  const to = Math.min(1425, Math.ceil(last / 15) * 15);
  const { intervalMinute: step } = comptage;
  return Array.from({ length: (to - from) / step + 1 }, (_, i) => from + i * step);
}

type Base = (weekday: number, minute: number) => number;

/** The educators that the office has declared for a time of the week: each step holds until the next. */
function baseOf(db: Db, installation_id: number): Base {
  const setting = db.one('presence_educatrice_requise', { installation_id });
  const days = setting
    ? db.all('presence_educatrice_requise_day', { presence_educatrice_requise_id: setting.id })
    : [];
  const steps = new Map(
    days.map(({ id, day }) => [
      day,
      db
        .all('presence_educatrice_requise_heure', { presence_educatrice_requise_day_id: id })
        .map(({ heure, educatrice_requise }) => [seconds(heure!)! / 60, educatrice_requise ?? 0] as const)
        .sort(([a], [b]) => a - b),
    ]),
  );
  return (weekday, minute) => {
    const own = steps.get(weekday) ?? [];
    const last = own.at(-1);
    // After the last step the house is closed.
    if (!last || !setting || minute >= last[0] + (setting.interval ?? 15)) return 0;
    return own.findLast(([from]) => from <= minute)?.[1] ?? 0;
  };
}

/** Who is there in one slot, by the ratio that holds for them. */
export function detailler(
  db: Db,
  demande: Demande,
  minute: number,
  { vue, groupe }: { readonly vue: Vue; readonly groupe: string },
) {
  const [jour] = journeesOf(db, demande.installationId, demande, demande.comptage);
  const isThere = (sejour: Sejour) => {
    const [first, end] = tranchesDe(sejour, demande.comptage);
    return first <= minute && minute < end;
  };
  const fits = (sejour: Sejour) =>
    vue === 'sommaire' || `${vue === 'ages' ? sejour.age : sejour.mf_id}` === groupe;
  const namesOf = (sejours: readonly Sejour[]) =>
    [...new Map(sejours.map(({ personne }) => [personne.id, personne])).values()].map((personne) => ({
      Enfant: nomPrenom(personne),
    }));
  if (groupe === 'EDUC')
    return [{ RegroupementRatio: 'Éducatrices', Detail: namesOf(jour!.educatrices.filter(isThere)) }];
  const ages = new Map(db.all('groupe_age').map((age) => [age.id, age]));
  const present = jour!.enfants.filter((sejour) => fits(sejour) && isThere(sejour));
  return [...Map.groupBy(present, ({ age }) => age)].map(([id, sejours]) => {
    const age = ages.get(id);
    const ratio = age?.ratio || usualRatio;
    return {
      RegroupementRatio: `${age?.description ?? "Sans groupe d'âge"} : 1 éducatrice pour ${ratio} enfants`,
      Detail: namesOf(sejours),
    };
  });
}
