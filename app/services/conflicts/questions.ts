import { type DataProperty, DataType, type Entity, type EntityManager } from 'breeze-client';
import { etat } from '#domain/entities/codes';
import { libelleLien } from '#domain/rules/liens';
import { reponseLisible } from '#domain/rules/rapports';
import { type Conflict, bothTexts } from '#kit/entities/conflicts';
import { toTime, writeDate, writeDateTime, writeNumber } from '#kit/fields/write';
import type { Text } from '#kit/markup/markup';
import { sanitize } from '#kit/markup/sanitize';
import { kindOf, nameOf } from '../deletedRows.ts';
import { fieldName } from '../fieldDictionary.ts';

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
      about: aboutOf(entity ?? row, type.shortName),
      label: fieldName(type.name, field),
      choices: [...(both ? [choice('both', both)] : []), choice('stored', stored), choice('own', own)],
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
function aboutOf(row: object, type: string): string {
  const { start_time, date_journal } = row as Partial<Record<'start_time' | 'date_journal', Date | string>>;
  const day = start_time ?? date_journal;
  const name = [nameOf(row as Entity), day && writeDate(new Date(day))].filter(Boolean).join(', ');
  return [kindOf(type), name].filter(Boolean).join(' : ');
}

/** Fields that people fill with sentences, of which both can stay. */
const prose =
  /note|description|comment|raison|message|soins|temoins|instructions|element_autorise|text_value/;

const statuts: Readonly<Record<number, string>> = {
  [etat.actif]: 'Actif',
  [etat.inactif]: 'Inactif',
  [etat.archive]: 'Archivé',
};
/** Numbers that stand for yes and no. */
const flags =
  /^(acte_naissance|aec|archived|arme_feu|assistante|autorisation_enfant|bac|cer|certificat_\w+|cv|dec|email_actif|fumeur|liste_rappel|nee_hors_quebec|pcr|remplacante?|sms_actif|urgence)$/;
const times = /^(debut|fin|heure|start_time|end_time)/;

function shownValue(
  { dataType, relatedNavigationProperty, parentType, name }: DataProperty,
  value: unknown,
  manager: EntityManager,
): Text {
  if (value === null || value === undefined || value === '') return '(vide)';
  if (relatedNavigationProperty) {
    const named = manager.getEntityByKey(relatedNavigationProperty.entityType.name, value as number);
    return (named && nameOf(named)) || String(value);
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
      return shownText(name === 'text_value' ? reponseLisible(String(value)) : String(value));
    default: {
      if (name === 'statut' && statuts[Number(value)]) return statuts[Number(value)]!;
      if (parentType?.shortName === 'personne_lien' && name === 'type') return libelleLien(Number(value))!;
      return flags.test(name) ? (value ? 'Oui' : 'Non') : writeNumber(Number(value));
    }
  }
}
