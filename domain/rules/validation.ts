import { categorieDocument, typePersonne } from '../entities/codes.ts';
import type { StoredOf, TypeName } from '../entities/index.ts';
import { dayNumber, type Moment } from './cycle.ts';
import { isDrawable, tooManyPixels } from './dessins.ts';

/** What must hold for a field of a row that is saved. */
export interface Check {
  readonly name: string;
  readonly message: string;
  /** The row with dates, as applications hold it, or with texts, as the back-end does. */
  readonly passes: (row: never, value: unknown) => boolean;
  /** What is stored may be older than this limit, and nobody is asked to shorten it who changes something else. */
  readonly ofChanges?: true;
}

const check = <R>(name: string, message: string, passes: (row: R, value: unknown) => boolean): Check => ({
  name,
  message,
  passes,
});

const limit = <R>(...given: Parameters<typeof check<R>>): Check => ({ ...check(...given), ofChanges: true });

const isNothing = (value: unknown): value is null | undefined | '' =>
  value === null || value === undefined || value === '';

const required = check(
  'required',
  'Ce champ est obligatoire',
  (_, value) => !isNothing(typeof value === 'string' ? value.trim() : value),
);
const longestName = 255;
/** Lists show and sort them. */
const short = limit(
  'createShortValidator',
  `Ce champ doit avoir un maximum de ${longestName} caractères`,
  (_, value) => isNothing(value) || String(value).length <= longestName,
);
const name = [required, short];
const shown: readonly unknown[] = [categorieDocument.photo, categorieDocument.logo];
/** They travel to every tablet. What the applications cut out has 40 kB at most. */
const lightPicture = limit<{ readonly categorie_id: number | null }>(
  'createPictureValidator',
  'Cette image dépasse 500 ko',
  ({ categorie_id }, value) =>
    !shown.includes(categorie_id) || isNothing(value) || String(value).length <= 700_000,
);
const drawable = limit(
  'createDrawingValidator',
  tooManyPixels,
  (_, value) => isNothing(value) || isDrawable(String(value)),
);
const email = check(
  'emailAddress',
  "L'adresse courriel est invalide",
  (_, value) => isNothing(value) || /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(String(value)),
);
const emailRequired = check<{ readonly personne_type_id: number | null }>(
  'emailRequiredValidator',
  'Le champ est obligatoire',
  ({ personne_type_id }, value) => personne_type_id !== typePersonne.utilisateur || !!value,
);
const range = check(
  'createRangeValidator',
  'La valeur doit être comprise entre 0 et 999',
  (_, value) => isNothing(value) || (Number(value) >= 0 && Number(value) <= 999),
);
const minMax = check<Record<'age_min' | 'age_max', number | null>>(
  'createMinMaxValidator',
  "L'âge minimum doit être plus petit que l'âge maximum",
  ({ age_min, age_max }) => !age_min || !age_max || age_max >= age_min,
);

/** A slip of the year, and the child would be expected, or the employee planned, on no day at all. */
const endsAfter = <F extends string>(name: string, first: F, last: F) =>
  check<Record<F, Moment | null>>(name, 'La fin précède le début', (row) => {
    const [start, end] = [row[first], row[last]];
    return !start || !end || dayNumber(end) >= dayNumber(start);
  });
const agreementEnds = endsAfter('contratDateFinValidator', 'date_debut', 'date_fin');
const modeleEnds = endsAfter('horaireBaseDateFinValidator', 'date_debut_horaire', 'date_fin_horaire');

interface Sondage extends Record<
  'dateDebut' | 'dateFin' | 'debut_inscription' | 'fin_inscription',
  Moment | null
> {
  readonly id: number | null;
  readonly type: number | null;
  readonly horaire_periode: { readonly horaire_sondage: readonly Sondage[] } | null;
}
const ofSondage = check<Sondage>;

const endsAfterStart = ofSondage(
  'horaireSondageDateValidator',
  'Doit être plus grand que le début',
  ({ dateDebut, dateFin }) => !dateDebut || !dateFin || dateFin >= dateDebut,
);
const inscriptionEndsAfterStart = ofSondage(
  'horaireSondageDateInscriptionValidator',
  'Doit être plus grand que le début insc.',
  ({ debut_inscription, fin_inscription }) =>
    !debut_inscription || !fin_inscription || fin_inscription >= debut_inscription,
);
/** On the portal, parents answer before the surveyed days begin. */
const beforeSurvey = ({ type, dateDebut }: Sondage, date: Moment | null) =>
  type !== 2 || !date || !dateDebut || date < dateDebut;
const tooLate = 'Doit être plus petit que le début';
const inscriptionStartsBefore = ofSondage('horaireSondageDateDebutInscriptionValidator', tooLate, (sondage) =>
  beforeSurvey(sondage, sondage.debut_inscription),
);
const inscriptionEndsBefore = ofSondage('horaireSondageDateFinInscriptionValidator', tooLate, (sondage) =>
  beforeSurvey(sondage, sondage.fin_inscription),
);
/** No other survey of the same period runs on that day. */
const dayIsFree = ofSondage(
  'horaireSondageVerifOtherDatesValidator',
  "En même temps qu'un autre sondage",
  (sondage, day) =>
    !sondage.dateDebut ||
    !sondage.dateFin ||
    !sondage.horaire_periode ||
    sondage.horaire_periode.horaire_sondage.every(
      ({ id, dateDebut, dateFin }) =>
        id === sondage.id ||
        !dateFin ||
        dateFin < (day as Moment) ||
        (!!dateDebut && dateDebut > (day as Moment)),
    ),
);
const atMostAWeek = ofSondage(
  'horaireSondageSondageSmsMax7DaysValidator',
  'Dépassement maximum de 7 jours',
  ({ type, dateDebut, dateFin }) =>
    type !== 1 || !dateDebut || !dateFin || dateFin < dateDebut || wholeDays(dateDebut, dateFin) <= 6,
);

/** A change of clocks neither adds nor removes one. */
function wholeDays(start: Moment, end: Moment): number {
  const [first, last] = [new Date(start), new Date(end)];
  const sameTime = new Date(last);
  sameTime.setHours(first.getHours(), first.getMinutes(), first.getSeconds(), first.getMilliseconds());
  return dayNumber(last) - dayNumber(first) - (last < sameTime ? 1 : 0);
}

/**
 * The checks of each field. Applications show beside it what fails; the back-end refuses it as well, since two people
 * may each change one of two fields that must fit together.
 */
export const checks: {
  readonly [N in TypeName]?: { readonly [F in keyof StoredOf<N>]?: readonly Check[] };
} = {
  personne: { nom: name, prenom: name, usager: [short, email, emailRequired] },
  allergie: { description: name },
  allergie_personne: { allergie_id: [required] },
  documents: { file: [lightPicture] },
  groupe_age: {
    description: name,
    age_min: [required, range, minMax],
    age_max: [required, range, minMax],
    ratio: [required, range],
  },
  milieu_familial: { nom: name },
  medicament: { description: name },
  medicament_personne: { medicament_id: [required] },
  service: { description: name },
  ferie: { description: name, date_ferie: [required] },
  rappel_bc: { sujet: name },
  installation: { nom: name, place_total: [range], place_poupon: [range] },
  suivi: { unite_rappel: [range] },
  contrat: { date_debut: [required], date_fin: [agreementEnds], installation_id: [required] },
  contrat_detail: { semaine: [required] },
  horaire_base: { date_fin_horaire: [modeleEnds] },
  rapport_visite_resultat: { signature: [drawable], signature2: [drawable] },
  rapport_visite_resultat_signature: { signature: [drawable] },
  horaire_sondage: {
    description: name,
    dateDebut: [required, dayIsFree],
    dateFin: [required, endsAfterStart, dayIsFree, atMostAWeek],
    debut_inscription: [required, inscriptionStartsBefore],
    fin_inscription: [required, inscriptionEndsAfterStart, inscriptionEndsBefore],
  },
};
