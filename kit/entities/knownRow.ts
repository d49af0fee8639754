import type { Entity, EntityType, MappingContext } from 'breeze-client';
import { findRow } from './lastSaves.ts';

/** The cached row when an answer tells nothing new of it, as of most rows that are read again: nobody has to hear of it. */
export function knownRow(
  { entityManager }: MappingContext,
  type: EntityType,
  node: Readonly<Record<string, unknown>>,
): Entity | null {
  const row = findRow(entityManager, type, node) as
    (Entity & { _backingStore?: Record<string, unknown> }) | null;
  if (!row?._backingStore || !row.entityAspect.entityState.isUnchanged()) return null;
  for (const name in node) {
    const [told, now] = [node[name], row._backingStore[name]];
    if (told === now || name.startsWith('$')) continue;
    // What comes with the row may be new.
    const isNew = now === undefined ? typeof told === 'object' : !isSameTime(told, now);
    if (isNew && !isEmptyList(told)) return null;
  }
  return row;
}

const isEmptyList = (told: unknown): boolean => Array.isArray(told) && !told.length;
const isSameTime = (told: unknown, now: unknown): boolean =>
  now instanceof Date && typeof told === 'string' && new Date(told).getTime() === now.getTime();
