import { type MetadataStore, Validator } from 'breeze-client';
import { typePersonne } from '#domain/entities/codes';
import type { Entity, StoredOf, TypeName } from '#domain/entities/index';
import { dayNumber } from '#domain/rules/cycle';

// Checks take their texts over when they are made.
Object.assign(Validator.messageTemplates, {
  required: 'Ce champ est obligatoire',
  int16: 'Ce champ doit être numérique',
  int32: 'Ce champ doit être numérique',
  integer: 'Ce champ doit être numérique',
  number: 'Ce champ doit être numérique',
  integerRange: 'Ce champ doit être un nombre entre %minValue% et %maxValue%',
  emailAddress: "L'adresse courriel est invalide",
  maxLength: "'%displayName%' doit avoir un maximum de %maxLength% caractères",
  date: 'Ce champ doit être une date',
  duration: 'Ce champ doit être une heure',
  bool: 'Ce champ doit être oui ou non',
  string: 'Ce champ doit être un texte',
});

type Sondage = Entity<'horaire_sondage'>;

const check = <N extends TypeName>(
  name: string,
  message: string,
  passes: (row: Entity<N>, value: unknown) => boolean,
): Validator =>
  new Validator(name, (value, context) => passes((context as { entity: Entity<N> }).entity, value), {
    messageTemplate: message,
  });

/** Another survey of the same period runs on that day. */
const isFree = (sondage: Sondage, day: Date | null): boolean =>
  !sondage.dateDebut ||
  !sondage.dateFin ||
  !sondage.horaire_periode ||
  sondage.horaire_periode.horaire_sondage.every(
    ({ id, dateDebut, dateFin }) =>
      id === sondage.id || !dateFin || dateFin < day! || (!!dateDebut && dateDebut > day!),
  );

/** Whole days; a change of clocks neither adds nor removes one. */
function daysBetween(start: Date, end: Date): number {
  const sameTime = new Date(end);
  sameTime.setHours(start.getHours(), start.getMinutes(), start.getSeconds(), start.getMilliseconds());
  return dayNumber(end) - dayNumber(start) - (end < sameTime ? 1 : 0);
}

const tooLate = 'Doit être plus petit que le début';
const sameTime = "En même temps qu'un autre sondage";

const required = Validator.required();
const email = Validator.emailAddress();
const emailRequired = check<'personne'>(
  'emailRequiredValidator',
  'Le champ est obligatoire',
  ({ personne_type_id }, value) => personne_type_id !== typePersonne.utilisateur || !!value,
);
const range = check(
  'createRangeValidator',
  'La valeur doit être contenu entre 0 et 999',
  (_, value) => value === null || value === undefined || (Number(value) >= 0 && Number(value) <= 999),
);
const minMax = check<'groupe_age'>(
  'createMinMaxValidator',
  "L'âge minimum doit être plus petit que l'âge maximum",
  ({ age_min, age_max }) => !age_min || !age_max || age_max >= age_min,
);
const endsAfterStart = check<'horaire_sondage'>(
  'horaireSondageDateValidator',
  'Doit être plus grand que le début',
  ({ dateDebut, dateFin }) => !dateDebut || !dateFin || dateFin >= dateDebut,
);
const inscriptionEndsAfterStart = check<'horaire_sondage'>(
  'horaireSondageDateInscriptionValidator',
  'Doit être plus grand que le début insc.',
  ({ debut_inscription, fin_inscription }) =>
    !debut_inscription || !fin_inscription || fin_inscription >= debut_inscription,
);
/** On the portal, parents answer before the surveyed days begin. */
const beforeSurvey = ({ type, dateDebut }: Sondage, date: Date | null) =>
  type !== 2 || !date || !dateDebut || date < dateDebut;
const inscriptionStartsBefore = check<'horaire_sondage'>(
  'horaireSondageDateDebutInscriptionValidator',
  tooLate,
  (sondage) => beforeSurvey(sondage, sondage.debut_inscription),
);
const inscriptionEndsBefore = check<'horaire_sondage'>(
  'horaireSondageDateFinInscriptionValidator',
  tooLate,
  (sondage) => beforeSurvey(sondage, sondage.fin_inscription),
);
const dayIsFree = check<'horaire_sondage'>(
  'horaireSondageVerifOtherDatesValidator',
  sameTime,
  (sondage, day) => isFree(sondage, day as Date | null),
);
const atMostAWeek = check<'horaire_sondage'>(
  'horaireSondageSondageSmsMax7DaysValidator',
  'Dépassement maximum de 7 jours',
  ({ type, dateDebut, dateFin }) =>
    type !== 1 || !dateDebut || !dateFin || dateFin < dateDebut || daysBetween(dateDebut, dateFin) <= 6,
);

/** A slip of the year, and the child would be expected on no day at all. */
const agreementEnds = check<'contrat'>(
  'contratDateFinValidator',
  'La fin précède le début',
  ({ date_debut, date_fin }) => !date_debut || !date_fin || dayNumber(date_fin) >= dayNumber(date_debut),
);

const rules: { readonly [N in TypeName]?: { readonly [F in keyof StoredOf<N>]?: readonly Validator[] } } = {
  personne: { nom: [required], prenom: [required], usager: [email, emailRequired] },
  allergie: { description: [required] },
  allergie_personne: { allergie_id: [required] },
  groupe_age: {
    description: [required],
    age_min: [required, range, minMax],
    age_max: [required, range, minMax],
    ratio: [required, range],
  },
  milieu_familial: { nom: [required] },
  medicament: { description: [required] },
  medicament_personne: { medicament_id: [required] },
  service: { description: [required] },
  ferie: { description: [required], date_ferie: [required] },
  rappel_bc: { sujet: [required] },
  installation: { nom: [required], place_total: [range], place_poupon: [range] },
  suivi: { unite_rappel: [range] },
  contrat: { date_debut: [required], date_fin: [agreementEnds], installation_id: [required] },
  contrat_detail: { semaine: [required] },
  horaire_sondage: {
    description: [required],
    dateDebut: [required, dayIsFree],
    dateFin: [required, endsAfterStart, dayIsFree, atMostAWeek],
    debut_inscription: [required, inscriptionStartsBefore],
    fin_inscription: [required, inscriptionEndsAfterStart, inscriptionEndsBefore],
  },
};

/** Makes the checks known by name, for metadata that comes from the device's own store. */
export function registerValidators(): void {
  // The client's own check refuses "P", which is how midnight is stored.
  const duration = new Validator(
    'duration',
    (value) => value === null || value === undefined || /^-?P/.test(value),
  );
  for (const validator of [
    duration,
    ...Object.values(rules).flatMap((fields) => Object.values(fields).flat()),
  ]) {
    if (validator !== required && validator !== email) Validator.register(validator);
  }
}

/** Attaches the rules to the fields of the loaded metadata, once. */
export function applyValidators(store: MetadataStore): void {
  for (const [name, fields] of Object.entries(rules)) {
    const type = store.getAsEntityType(name, true);
    for (const [field, validators] of Object.entries(fields)) {
      const own = type?.getDataProperty(field)?.validators;
      own?.push(
        ...(validators as Validator[]).filter(({ name }) => !own.some((known) => known.name === name)),
      );
    }
  }
}
