import { type Entity, type MetadataStore, Validator } from 'breeze-client';
import { type Check, checks } from '#domain/rules/validation';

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

/** The client knows some of the checks by itself. */
const known = new Map([Validator.required(), Validator.emailAddress()].map((own) => [own.name, own]));

const validatorOf = ({ name, message, passes, ofChanges }: Check): Validator =>
  known.get(name) ??
  new Validator(
    name,
    (value, context) => {
      const { entity, propertyName } = context as { entity: Entity; propertyName: string };
      return (ofChanges && isStored(entity, propertyName, value)) || passes(entity as never, value);
    },
    { messageTemplate: message },
  );

function isStored({ entityAspect }: Entity, field: string, value: unknown): boolean {
  const { entityState, originalValues } = entityAspect;
  const { [field]: stored = value } = originalValues as Readonly<Record<string, unknown>>;
  return !entityState.isAdded() && stored === value;
}

const rules = Object.entries(checks).map(
  ([type, fields]) =>
    [type, Object.entries(fields).map(([field, own]) => [field, own.map(validatorOf)] as const)] as const,
);

/** Makes the checks known by name, for metadata that comes from the device's own store. */
export function registerValidators(): void {
  // The client's own check refuses "P", which is how midnight is stored.
  const duration = new Validator(
    'duration',
    (value) => value === null || value === undefined || /^-?P/.test(value),
  );
  const own = rules.flatMap(([, fields]) => fields.flatMap(([, validators]) => validators));
  for (const validator of [duration, ...own])
    if (known.get(validator.name) !== validator) Validator.register(validator);
}

/** Attaches the rules to the fields of the loaded metadata, once. */
export function applyValidators(store: MetadataStore): void {
  for (const [name, fields] of rules) {
    const type = store.getAsEntityType(name, true);
    for (const [field, validators] of fields) {
      const own = type?.getDataProperty(field)?.validators;
      own?.push(...validators.filter(({ name }) => !own.some((known) => known.name === name)));
    }
  }
}
