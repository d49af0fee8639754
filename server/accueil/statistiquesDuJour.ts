import { codeJour, etat, statutPresence, typeCode, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { educatricesRequises } from '#domain/rules/analysePresences';
import { estApresFermeture } from '#domain/rules/heuresOuverture';
import { minutesPresence } from '#domain/rules/sejours';
import { longueJournee } from '#domain/rules/semaineEnfant';
import { usualRatio } from '../presences/analysePresences.ts';
import type { Db } from '../db.ts';
import { expectedOn } from '../ententes/ententes.ts';
import { lieuPrevu } from '../ententes/semainesEnfants.ts';
import { educatorsOf } from '../personnes/employes.ts';
import { groupesAgeOf } from '../presences/groupesAge.ts';
import { periodeCourante } from '../presences/periodesEcole.ts';
import { day, monday } from '../time.ts';
import { weatherOf } from './weather.ts';

const blue = '#049EC2';
const green = '#8dc73f';
const orange = '#faa604';
const grey = '#d4d4d4';
/** None is orange or red: no age is a trouble. */
const ageColors = [blue, green, '#7a5c99', '#2f6f73', '#b3a1cc'];
const weekdays = ['Lundi', 'Mardi', 'Mercredi', 'Jeudi', 'Vendredi'];
/** Of the places on the licence, so that the subsidy stays whole. */
const leastOccupation = 0.8;
/** Of the required educators, so many in a hundred are qualified. */
const qualifiedShare = 66.7;

/** One day record of a person. */
interface Stay {
  readonly personne_id: string;
  readonly installation_id: number;
  /** 1 for children. */
  readonly child: 0 | 1;
  /** Period of the school day. */
  readonly service_id: number | null;
  readonly date: string;
  readonly state: 'present' | 'left' | 'absent';
  readonly start_time: string;
  readonly end_time: string | null;
}

/** One installation, with what its figures are made of. */
interface Site {
  readonly installation: Row<'installation'>;
  /** The children's records of a day. */
  readonly stays: (date: string) => readonly Stay[];
  /** The same of today: in a school, where children come and go all day, of the period of now. */
  readonly now: readonly Stay[];
  /** How many are still to come then. */
  readonly awaited: number;
  /** Children whose agreements name this day. */
  readonly expected: (date: string) => ReadonlySet<string>;
  readonly replacements: (date: string) => number;
  readonly ages: readonly {
    readonly name: string;
    readonly color: string;
    readonly enfants: number;
    readonly ratio: number;
  }[];
  /** Educators who are there now; true for the qualified ones. */
  readonly educators: readonly boolean[];
  readonly city: string | null;
}

/** What the home dashboard shows: one list an event, with rows of every installation. */
export function statistics(db: Db): Record<string, unknown[]> {
  const sites = sitesOf(db);
  return Object.fromEntries(
    Object.entries(figures).map(([event, figure]) => [
      event,
      sites.flatMap((site) =>
        [figure(site)].flat().map((row) => ({ installation_id: site.installation.id, ...row })),
      ),
    ]),
  );
}

const week = () => weekdays.map((_, i) => day(i, monday()));
const personsOf = (stays: readonly Stay[]) => new Set(stays.map(({ personne_id }) => personne_id));
const came = ({ stays }: Site, date: string) =>
  personsOf(stays(date).filter(({ state }) => state !== 'absent')).size;
const required = ({ ages }: Site) => educatricesRequises(ages);

/** Slices name their number; the legend shows nothing else. */
const named = (slices: { category: string; value: number; color: string }[]) =>
  slices
    .filter(({ value }) => value)
    .map((slice) => ({ ...slice, category: `${slice.category} : ${slice.value}` }));

const figures: Record<string, (site: Site) => object | object[]> = {
  dashboard_enfants_presents({ now, awaited }) {
    const today = Map.groupBy(now, ({ personne_id }) => personne_id);
    // A child who came back after lunch is there.
    const states = [...today.values()].map((records) => {
      const all = records.map(({ state }) => state);
      return (['present', 'left', 'absent'] as const).find((state) => all.includes(state));
    });
    const number = (wanted: Stay['state']) => states.filter((state) => state === wanted).length;
    const slices = [
      { category: 'Présents', value: number('present'), color: green },
      { category: 'Attendus', value: awaited, color: grey },
      { category: 'Partis', value: number('left'), color: blue },
      { category: 'Absents', value: number('absent'), color: orange },
    ];
    return { values: named(slices) };
  },

  dashboard_groupe_age_present: ({ ages }) =>
    named(ages.map(({ name, enfants, color }) => ({ category: name, value: enfants, color }))),

  dashboard_enfants_occupation(site) {
    const average = (date: string) => {
      const before = [7, 14, 21, 28]
        .map((days) => came(site, day(-days, date)))
        .filter((children) => children);
      return before.length
        ? Math.round(before.reduce((sum, children) => sum + children, 0) / before.length)
        : 0;
    };
    const least = Math.ceil((site.installation.place_total ?? 0) * leastOccupation);
    return inWeek([
      { name: 'Occup.', type: 'area', color: grey, of: (date) => site.expected(date).size },
      { name: 'Moyenne', type: 'area', color: green, of: average },
      { name: 'En cours', type: 'area', color: blue, of: (date) => (date > day() ? null : came(site, date)) },
      {
        name: "Minimum d'occupation requis",
        type: 'line',
        color: blue,
        visibleInLegend: false,
        of: () => least,
      },
    ]);
  },

  dashboard_10h({ stays, installation }) {
    // Whoever goes home at noon has two stays, and one day.
    const number = (test: (day: readonly Stay[]) => boolean) => (date: string) =>
      [
        ...Map.groupBy(
          stays(date).filter(({ end_time }) => end_time),
          ({ personne_id }) => personne_id,
        ).values(),
      ].filter(test).length;
    const isLate = ({ end_time }: Stay) => estApresFermeture(installation, end_time!);
    return inWeek([
      { name: '+10h', color: green, of: number((day) => minutesPresence(day) > longueJournee) },
      { name: '+fermeture', color: blue, of: number((day) => day.some(isLate)) },
    ]);
  },

  dashboard_remplacement: ({ replacements }) =>
    inWeek([{ name: 'Remplacement', color: blue, of: replacements }]),

  dashboard_educatrice_requises: (site) => ({
    educatrice_requise: required(site),
    educatrice_present: site.educators.length,
  }),

  dashboard_employe_qualifie: (site) => ({
    cible_pct_new: qualifiedShare,
    educatrice_requise: required(site),
    educatrice_qualifie: site.educators.filter((qualified) => qualified).length,
  }),

  dashboard_meteo: ({ city }) => (city ? weatherOf(city) : { forecast: null }),
};

/** Series of one value a weekday. */
const inWeek = (
  series: ({ name: string; of: (date: string) => number | null } & Record<string, unknown>)[],
) => ({
  categorieAxis: weekdays,
  value: series.map(({ of, ...look }) => ({ ...look, data: week().map(of) })),
});

function sitesOf(db: Db): Site[] {
  const stays = staysSince(db, day(-35));
  // Some houses are open on weekends.
  const expected = new Map([...week(), day()].map((date) => [date, expectedOn(db, date)]));
  const replaced = db
    .prepare(
      `SELECT installation_id, substr(start_time, 1, 10) AS date FROM horaire
       WHERE horaire_id IS NOT NULL AND start_time >= ?
         AND ifnull(horairecode_id, 0) NOT IN (SELECT id FROM horairecode WHERE type = ${typeCode.absence})`,
    )
    .all(week()[0]!);
  const [isOffice, isSchool] = [2, 3].map((kind) => db.all('bureau_coord').some(({ type }) => type === kind));
  const services = db.all('service');
  const periode = (isSchool && periodeCourante(services)?.id) || undefined;
  const today = day();
  // Periods of special days have no hours: they last all day.
  const specials = new Set(services.filter(({ heure_debut }) => !heure_debut).map(({ id }) => id));
  const ofNow = stays.filter(
    ({ child, date, service_id }) =>
      child && date === today && (!periode || service_id === periode || specials.has(service_id)),
  );
  const come = personsOf(ofNow.filter(({ state }) => state !== 'absent'));
  const educators = educatorsOf(db);
  const cities = db.all('weather_mm_current');
  const groups = db.all('groupe_age');
  // A new file may name none yet, or one that is gone: its child needs an educator all the same.
  const ages = [...groups, { id: null, description: "Sans groupe d'âge", ratio: null }];
  const ofChildren = new Map(
    db.all('personne', { personne_type_id: typePersonne.enfant }).map((child) => [child.id!, child]),
  );
  const groupeAgeOf = groupesAgeOf(db, true);
  const agesOfChildren = new Map(
    [...ofChildren.values()].map((child) => {
      const age = groupeAgeOf(child, today);
      return [child.id, groups.some(({ id }) => id === age) ? age : null];
    }),
  );
  const ageOf = ({ personne_id }: Stay) => agesOfChildren.get(personne_id) ?? null;
  return db.all('installation', { statut: etat.actif }).map((installation) => {
    const { id, meteo_id } = installation;
    const here = stays.filter(({ installation_id }) => installation_id === id);
    const days = Map.groupBy(here, ({ date }) => date);
    const present = (days.get(day()) ?? []).filter(({ state }) => state === 'present');
    const staff = [...personsOf(present)].map((person) => educators.get(person));
    const now = ofNow.filter(({ installation_id }) => installation_id === id);
    const known = personsOf(now);
    const expectedHere = (date: string, service_id?: number) =>
      new Set(
        (expected.get(date) ?? [])
          .filter(({ semaine }) => !service_id || semaine.service_id === service_id)
          .filter((jour) => {
            const child = ofChildren.get(jour.contrat.personne_id!);
            return child && lieuPrevu(jour, child).installation_id === id;
          })
          .map(({ contrat }) => contrat.personne_id!),
      );
    return {
      installation,
      stays: (date) => (days.get(date) ?? []).filter(({ child }) => child),
      now,
      // Whoever spends the day in another installation of the house is not awaited in her own.
      awaited: [...expectedHere(today, periode)].filter((child) => !known.has(child) && !come.has(child))
        .length,
      expected: expectedHere,
      replacements: (date) =>
        replaced.filter((row) => row['installation_id'] === id && row['date'] === date.slice(0, 10)).length,
      ages: ages.map(({ id: age, description, ratio }, i) => ({
        name: description ?? '',
        color: age === null ? grey : ageColors[i % ageColors.length]!,
        enfants: personsOf(present.filter((stay) => stay.child && ageOf(stay) === age)).size,
        // The providers of a coordinating office look after their children alone.
        ratio: isOffice ? Infinity : ratio || usualRatio,
      })),
      educators: staff.filter((qualified) => qualified !== undefined),
      city: cities.find((city) => city.id === meteo_id)?.nameFr ?? null,
    };
  });
}

/** Day records of children and employees. */
function staysSince(db: Db, from: string): Stay[] {
  return db
    .prepare(
      `SELECT h.personne_id, h.installation_id, h.service_id, e.personne_id IS NOT NULL AS child, substr(h.start_time, 1, 10) || 'T00:00:00' AS date,
         CASE WHEN h.statut = ${statutPresence.codeJour} AND h.horairecode_id NOT IN (${codeJour.presence}, ${codeJour.remplacement}) THEN 'absent' WHEN h.end_time IS NULL THEN 'present' ELSE 'left' END AS state,
         h.start_time, h.end_time
       FROM presence_histo h LEFT JOIN enfant e ON e.personne_id = h.personne_id
       WHERE h.start_time >= ? AND NOT (h.statut = ${statutPresence.codeJour} AND h.horairecode_id = ${codeJour.confirme})`,
    )
    .all(from) as unknown as Stay[];
}
