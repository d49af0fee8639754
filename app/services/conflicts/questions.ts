import { type DataProperty, DataType, type Entity, type EntityManager } from 'breeze-client';
import { reponseLisible } from '#domain/rules/rapports';
import { type Conflict, bothTexts } from '#kit/entities/conflicts';
import { toTime, writeDate, writeDateTime, writeNumber } from '#kit/fields/write';
import type { Text } from '#kit/markup/markup';
import { sanitize } from '#kit/markup/sanitize';
import { kindOf, nameOf, subjectOf } from '../deletedRows.ts';
import { fieldName } from '../fieldDictionary.ts';
import { valeurLisible } from './valeurs.ts';

/** What the user may save in a field that somebody else has changed meanwhile. */
export interface Choice {
  readonly kind: 'both' | 'stored' | 'own';
  readonly value: unknown;
  readonly shown: Text;
}

export interface Question {
  /** What the row is about. */
  readonly about?: string;
  readonly label: string;
  readonly choices: readonly Choice[];
  /** What the user adds is there already: perhaps she has added it herself. */
  readonly isAddedAgain?: boolean;
  /** The most characters that the field takes. */
  readonly longest?: number | null;
}

interface RowQuestion extends Question {
  readonly conflict: Conflict;
  /** Nobody needs to be asked: what is saved says all that stands there. */
  readonly settled?: unknown;
}

export const questionsOf = (conflicts: readonly Conflict[], manager: EntityManager): RowQuestion[] =>
  conflicts.map((conflict) => {
    const { row, field, stored } = conflict;
    const type = manager.metadataStore.getAsEntityType(row.entityAspect.entityTypeName);
    const property = type.getDataProperty(field);
    const own = row[field] ?? null;
    const entity = manager.getEntityByKey(
      type.name,
      type.keyProperties.map(({ name }) => row[name]),
    );
    const choice = (kind: Choice['kind'], value: unknown): Choice => ({
      kind,
      value,
      shown: shownValue(property, value, manager),
    });
    const isProse =
      prose.test(field) && typeof stored === 'string' && typeof own === 'string' && !!stored && !!own;
    const both = isProse ? bothTexts(stored, own) : null;
    return {
      conflict,
      about: aboutOf(entity ?? row, type.shortName, manager),
      label: fieldName(type.name, field),
      choices: [...(both ? [choice('both', both)] : []), choice('stored', stored), choice('own', own)],
      isAddedAgain: row.entityAspect.entityState === 'Added',
      settled: isProse && own.includes(stored) ? own : undefined,
      longest: property.maxLength,
    };
  });

/**
 * How the values of a field read that holds no sentences: one of them stays. A number says how many characters its
 * sentences may have.
 */
export type Readings = Readonly<Record<string, ((value: never) => string) | number>>;

/** About a field of a record that is no entity, by its place in it. */
export function placeQuestion(place: string, stored: unknown, own: unknown, readings: Readings): Question {
  const path = place.split('/');
  const field = path.at(-1)!;
  const reading = readings[field];
  const read = typeof reading === 'function' ? (reading as (value: unknown) => string) : undefined;
  const shown = (value: unknown) => {
    if (typeof value === 'boolean') return value ? 'Oui' : 'Non';
    return (read && (value || value === 0) && read(value)) || shownText(String(value ?? ''));
  };
  const isProse = !read && typeof stored === 'string' && typeof own === 'string' && !!stored && !!own;
  const both = isProse ? bothTexts(stored, own) : null;
  return {
    about: path.find((part) => part.includes('@')),
    label: fieldName('', field),
    choices: [
      ...(both ? [{ kind: 'both', value: both, shown: shownText(both) } as const] : []),
      { kind: 'stored', value: stored, shown: shown(stored) },
      { kind: 'own', value: own, shown: shown(own) },
    ],
    longest: typeof reading === 'number' ? reading : undefined,
  };
}

const shownText = (text: string): Text =>
  /<\/?\w+[^>]*>|&#?\w+;/.test(text) ? sanitize(text) : text || '(vide)';

/** "Horaire : Tremblay Léa, 2027-01-04" */
function aboutOf(row: object, type: string, manager: EntityManager): string {
  const { start_time, date_journal } = row as Partial<Record<'start_time' | 'date_journal', Date | string>>;
  const day = start_time ?? date_journal;
  const [kind, id] = subjectOf(row);
  const subject = id ? manager.getEntityByKey(kind, id) : null;
  const who = (kind === 'personne' && nameOf(row as Entity)) || (subject && nameOf(subject));
  const name = [who, day && writeDate(new Date(day))].filter(Boolean).join(', ');
  return [kindOf(type), name].filter(Boolean).join('\u00a0: ');
}

/** Fields that people fill with sentences, of which both can stay. */
const prose =
  /note|description|comment|raison|message|soins|temoins|instructions|element_autorise|text_value/;

/** Fields that name another row without a relation of the model. */
const named: Readonly<Record<string, string>> = {
  agente_conf_id: 'personne',
  agente_ped_id: 'personne',
  groupe_age: 'groupe_age',
  installation_id: 'installation',
  personne_id: 'personne',
  puce_id: 'puce',
  rsg_id: 'personne',
  service_id: 'service',
};
const sexes: Readonly<Record<string, string>> = { M: 'Garçon', F: 'Fille', I: 'Indéterminé' };
const times = /^((debut|fin)(?!_inscription)|heure|start_time|end_time)/;

function shownValue(
  { dataType, relatedNavigationProperty, parentType, name }: DataProperty,
  value: unknown,
  manager: EntityManager,
): Text {
  if (value === null || value === undefined || value === '') return '(vide)';
  const other = relatedNavigationProperty?.entityType.shortName ?? named[name];
  if (other) {
    const row = manager.getEntityByKey(other, value as number);
    return (row && nameOf(row)) || 'Un choix dont cette page ignore le nom';
  }
  switch (dataType) {
    case DataType.DateTime: {
      const date = new Date(value as string);
      const isDay = !times.test(name) && !date.getHours() && !date.getMinutes();
      return isDay ? writeDate(date) : times.test(name) ? writeDateTime(date).slice(11) : writeDateTime(date);
    }
    case DataType.Time:
      return toTime(String(value));
    case DataType.Boolean:
      return value ? 'Oui' : 'Non';
    case DataType.String:
      if (name === 'sexe') return sexes[value as string] ?? String(value);
      return shownText(name === 'text_value' ? reponseLisible(String(value)) : String(value));
    default:
      return valeurLisible(parentType?.shortName ?? '', name, Number(value)) ?? writeNumber(Number(value));
  }
}
