import type { Entity } from '#domain/entities/index';
import { estIci } from '#domain/rules/arriveeDepart';
import { dayNumber } from '#domain/rules/cycle';
import type { Disponibilite } from '#domain/rules/dispos';
import { prendSurtout } from '#domain/rules/durees';
import { quartDuModele } from '#domain/rules/modeles';
import { onDay } from '#kit/fields/onDay';
import { writeDate, writeTime } from '#kit/fields/write';
import { type Horaire } from '../service/temps.ts';
import { absence } from './listes.ts';
import { type OptionsHoraire, ordre } from './options.ts';

type Personne = Entity<'personne'>;
export type Modele = Entity<'horaire_base'>;
type JourModele = Entity<'horaire_base_modele'>;
export type PeriodeHoraire = Entity<'horaire_periode'>;

/** A shift that a model gives on a date; `datacontext.horaires.createFromModel` makes a row of it. */
export interface QuartModele {
  readonly horaire_base: Modele;
  readonly horaire: {
    readonly start_time: Date;
    readonly end_time: Date;
    readonly horaire_base_modele: JourModele;
  };
  /** In place of the model's own code: the house is closed. */
  readonly ferie?: Entity<'horairecode'> | undefined;
}

/** A shift as a cell shows it: a row of its day, else what a model gives. */
export interface Entree extends Pick<
  Horaire,
  'debut' | 'fin' | 'horairecode' | 'installation' | 'milieu_familial' | 'description'
> {
  readonly key: string;
  readonly horaire?: Horaire;
  readonly quart?: QuartModele;
}

/** Whether an employee can work on a day without shifts, with the hours that it is about. */
interface DispoDuJour {
  readonly dispo: boolean;
  readonly heures: readonly string[];
}

export interface Jour {
  readonly date: Date;
  readonly horaires: readonly Horaire[];
  readonly modeles: readonly QuartModele[];
  readonly horairesToShow: readonly Entree[];
}
interface JourEmploye extends Jour {
  readonly dispo: DispoDuJour | null;
}

interface Ligne<J extends Jour> {
  readonly days: readonly J[];
  /** Lines of text that its fullest day takes. */
  readonly lines: number;
}
export interface LigneEmploye extends Ligne<JourEmploye> {
  readonly personne: Personne;
  /** Hours. */
  readonly anciennete: number;
}
/** An assignment over weeks that nobody holds yet. */
export interface LigneLongTerme extends Ligne<Jour> {
  readonly horaire_base: Modele;
}

export interface Semaine {
  readonly jours: readonly Date[];
  readonly depourvus: Ligne<Jour>;
  readonly longTermes: readonly LigneLongTerme[];
  readonly personnes: readonly LigneEmploye[];
}

/** All that the week is made from, as the cache holds it. */
export interface Donnees {
  readonly periode: PeriodeHoraire;
  /** The days that are shown. */
  readonly jours: readonly Date[];
  /** The employees who may have a row, by name. */
  readonly employes: readonly Personne[];
  readonly horaires: readonly Horaire[];
  readonly modeles: readonly Modele[];
  readonly joursModeles: readonly JourModele[];
  /** The days on which the house is closed, as `YYYY-MM-DD`, each with its reason. */
  readonly feries: ReadonlyMap<string, string>;
  /** The employees' code for these days, where the house has one. */
  readonly ferie: Entity<'horairecode'> | undefined;
  readonly disponibilite: (personneId: string, date: Date) => Disponibilite<unknown & Entity<'dispo'>>;
  readonly anciennete: (personneId: string) => number;
  /** Who works at the installation, by its own list. */
  readonly isOfInstallation: (personneId: string) => boolean;
  readonly installation_id: number | null;
}

/** The schedule of the employees of an installation on some days. */
export function semaineDe(donnees: Donnees, options: OptionsHoraire): Semaine {
  const { periode, jours, horaires, modeles, installation_id } = donnees;
  const plan = planDe(donnees);
  const detailLines =
    Number(options.code || options.heures) +
    Number(options.groupe) +
    Number(options.installation) +
    Number(options.note);
  const linesOf = (days: readonly Jour[], least: number) =>
    Math.max(least, detailLines * Math.max(1, ...days.map((day) => day.horairesToShow.length)));
  const isSeniority = options.ordre === ordre.anciennete;
  const least = options.photo ? 4 : 2;

  const libres = Map.groupBy(
    horaires.filter(({ personne_id, type }) => !personne_id && type === 0),
    jourDe,
  );
  const depourvus = jours.map((date) => dayOf(date, libres.get(dayNumber(date)) ?? []));

  const personnes = donnees.employes
    .map((personne): LigneEmploye & { here: boolean } => {
      const id = personne.id!;
      const days = jours.map((date): JourEmploye => {
        const payes = plan
          .payes(id, date)
          .map((quart) =>
            isAbsence(quart.horaire.horaire_base_modele) ? quart : { ...quart, ferie: donnees.ferie },
          );
        const quarts = [...plan.quarts(id, date), ...payes];
        const day = dayOf(date, plan.exceptions(id, date), quarts, plan.isReplaced);
        const dispo = day.horairesToShow.length ? null : dispoDuJour(donnees.disponibilite(id, date));
        return { ...day, dispo };
      });
      const isHere = (row: { readonly installation_id: number | null }) =>
        row.installation_id === installation_id;
      const here =
        donnees.isOfInstallation(id) ||
        days.some(
          (day) =>
            day.horaires.some(isHere) ||
            day.modeles.some(({ horaire }) => isHere(horaire.horaire_base_modele)),
        );
      return {
        here,
        personne,
        days,
        lines: linesOf(days, least + Number(isSeniority)),
        anciennete: donnees.anciennete(id),
      };
    })
    .filter(({ here }) => here);
  if (isSeniority) personnes.sort((a, b) => b.anciennete - a.anciennete);

  const longTermes = affectationsLongTerme(modeles, periode, jours).map((horaire_base) => {
    const days = jours.map((date) => dayOf(date, [], plan.quartsOf([horaire_base], date), plan.isReplaced));
    return { horaire_base, days, lines: Math.max(least, detailLines) };
  });
  return { jours, depourvus: { days: depourvus, lines: linesOf(depourvus, least) }, longTermes, personnes };
}

/** The models of a period that wait for somebody and hold on one of the days. */
export function affectationsLongTerme(
  modeles: readonly Modele[],
  periode: PeriodeHoraire,
  jours: readonly Date[],
): Modele[] {
  const [first, last] = [jours[0], jours.at(-1)];
  if (!first || !last) return [];
  return modeles
    .filter(
      ({ horaire_periode_id, personne_generate_id, date_debut_horaire, date_fin_horaire }) =>
        horaire_periode_id === periode.id &&
        !personne_generate_id &&
        (!date_debut_horaire || dayNumber(date_debut_horaire) <= dayNumber(last)) &&
        (!date_fin_horaire || dayNumber(date_fin_horaire) >= dayNumber(first)),
    )
    .sort((a, b) => (a.horaire_base_description ?? '').localeCompare(b.horaire_base_description ?? '', 'fr'));
}

const isAbsence = ({ horairecode }: Pick<Horaire, 'horairecode'>): boolean => horairecode?.type === absence;

const jourDe = ({ start_time }: Horaire): number => (start_time ? dayNumber(start_time) : 0);

/** Whether somebody works for the house on a date: from her first day to her last one. */
export function emploiDe(
  employes: readonly Pick<Personne, 'id' | 'date_embauche' | 'date_depart'>[],
): (personneId: string, date: Date) => boolean {
  const dossiers = new Map(employes.map((employe) => [employe.id, employe]));
  return (personneId, date) => {
    const dossier = dossiers.get(personneId);
    return !dossier || estIci(dossier, date);
  };
}

/**
 * What is planned for whom, found quickly: a week asks for hundreds of days. By her models nobody comes on a closed day,
 * nor before her first day or after her last one.
 */
export function planDe({
  periode,
  employes,
  horaires,
  modeles,
  joursModeles,
  feries,
}: Pick<Donnees, 'periode' | 'employes' | 'horaires' | 'modeles' | 'joursModeles' | 'feries'>) {
  const isEmployed = emploiDe(employes);
  const rows = Map.groupBy(
    horaires.filter(
      ({ type, personne_id, horaire_periode_id }) =>
        type === 0 && personne_id && horaire_periode_id === periode.id,
    ),
    (row) => `${row.personne_id} ${jourDe(row)}`,
  );
  const jours = Map.groupBy(joursModeles, ({ horaire_base_id }) => horaire_base_id);
  // A row keeps the place of its model's shift also when it was given to somebody else, or to nobody.
  const replaced = new Set(
    horaires
      .filter(({ type, horaire_base_id }) => type === 0 && horaire_base_id)
      .map((row) => `${row.horaire_base_id} ${jourDe(row)}`),
  );
  const own = Map.groupBy(
    modeles.filter(({ horaire_periode_id }) => horaire_periode_id === periode.id),
    ({ personne_generate_id }) => personne_generate_id,
  );
  const isClosed = (date: Date) => feries.has(writeDate(date));
  const tousDe = (some: readonly Modele[], date: Date): QuartModele[] =>
    some.flatMap((horaire_base) => {
      const day = quartDuModele(horaire_base, jours.get(horaire_base.id) ?? [], {
        debut: periode.date_debut!,
        date,
      });
      if (!day) return [];
      const at = (time: Date | null) => onDay(date, time ?? new Date(2000, 0, 1));
      const horaire = { start_time: at(day.debut), end_time: at(day.fin), horaire_base_modele: day };
      return [{ horaire_base, horaire }];
    });
  const quartsOf = (some: readonly Modele[], date: Date) => (isClosed(date) ? [] : tousDe(some, date));
  const modelesOf = (personneId: string, date: Date) =>
    isEmployed(personneId, date) ? (own.get(personneId) ?? []) : [];
  const exceptions = (personneId: string, date: Date) => rows.get(`${personneId} ${dayNumber(date)}`) ?? [];
  return {
    exceptions,
    quarts: (personneId: string, date: Date) => quartsOf(modelesOf(personneId, date), date),
    /** The hours that she has on a closed day without coming, also beside a training; nobody is absent twice at once. */
    payes: (personneId: string, date: Date): QuartModele[] => {
      if (!isClosed(date)) return [];
      const absences = exceptions(personneId, date).filter(isAbsence);
      return tousDe(modelesOf(personneId, date), date).filter(
        ({ horaire }) => !absences.some((row) => prendSurtout(row, horaire.horaire_base_modele)),
      );
    },
    quartsOf,
    isReplaced: ({ horaire_base, horaire }: QuartModele) =>
      replaced.has(`${horaire_base.id} ${dayNumber(horaire.start_time)}`),
  };
}

/** Rows stand in for the shifts of their models; only the time of day orders what is shown, and who has none comes last. */
function dayOf(
  date: Date,
  rows: readonly Horaire[],
  modeles: readonly QuartModele[] = [],
  isReplaced: (quart: QuartModele) => boolean = () => false,
): Jour {
  const hour = ({ debut }: { readonly debut: Date | null }) => writeTime(debut) || '99';
  const byHour = <T extends { readonly debut: Date | null }>(all: readonly T[]) =>
    all.toSorted((a, b) => hour(a).localeCompare(hour(b)));
  const horaires = byHour(rows);
  const quarts = modeles.filter((quart) => !isReplaced(quart));
  const horairesToShow = byHour([...horaires.map(entreeOf), ...quarts.map(entreeDuModele)]);
  return { date, horaires, modeles, horairesToShow };
}

const entreeOf = (horaire: Horaire): Entree => ({
  key: `h${horaire.id}`,
  debut: horaire.debut,
  fin: horaire.fin,
  horairecode: horaire.horairecode,
  installation: horaire.installation,
  milieu_familial: horaire.milieu_familial,
  description: horaire.description,
  horaire,
});

function entreeDuModele(quart: QuartModele): Entree {
  const { start_time, end_time, horaire_base_modele: jour } = quart.horaire;
  return {
    key: `m${quart.horaire_base.id}`,
    debut: jour.debut && start_time,
    fin: jour.fin && end_time,
    horairecode: quart.ferie ?? jour.horairecode,
    installation: jour.installation,
    milieu_familial: jour.milieu_familial,
    description: quart.horaire_base.personne_generate_id ? null : quart.horaire_base.horaire_base_description,
    quart,
  };
}

/** On this schedule a long absence takes every day that it covers, whatever weekdays it names. */
export function dispoDuJour({
  dispo,
  exception,
  lts,
  debut,
  fin,
  noTime,
}: Disponibilite<unknown & Entity<'dispo'>>): DispoDuJour {
  const pair = (hours: {
    readonly debut: Date | null;
    readonly fin: Date | null;
    readonly noTime: boolean;
  }) => (hours.debut && hours.fin && !hours.noTime ? [entreHeures(hours.debut, hours.fin)] : []);
  if (exception?.dispo) return { dispo: true, heures: pair(exception) };
  if (!exception && lts) return { dispo: false, heures: lts.flatMap(pair) };
  const hours = entreHeures(debut ?? null, fin ?? null);
  return { dispo, heures: noTime || !hours ? [] : [hours] };
}

/** "08:00 à 16:30" */
export const entreHeures = (debut: Date | null, fin: Date | null): string =>
  [writeTime(debut), writeTime(fin)].filter(Boolean).join(' à ');

/** The period whose schedule a week follows: that of its first day, else of its last one. */
export function periodeDe(
  periodes: readonly PeriodeHoraire[],
  jours: readonly Date[],
): PeriodeHoraire | null {
  const holds = (date: Date | undefined) => (periode: PeriodeHoraire) => date && isInPeriode(periode, date);
  return periodes.find(holds(jours[0])) ?? periodes.find(holds(jours.at(-1))) ?? null;
}

/** Both bounds included. */
export const isInPeriode = ({ date_debut, date_fin_periode }: PeriodeHoraire, date: Date): boolean =>
  !!date_debut &&
  !!date_fin_periode &&
  dayNumber(date_debut) <= dayNumber(date) &&
  dayNumber(date) <= dayNumber(date_fin_periode);
