import type { CallKind } from './networkSettings.ts';

/** What a request of the entity client asks for: a save, or the query of a resource. */
export function entityCallOf(url: string): { kind: CallKind; name: string; address?: string } {
  const resource = /([^/?]*)(\?|$)/.exec(url)?.[1] ?? '';
  return resource === 'SaveChanges'
    ? { kind: 'saveChanges', name: 'savechange' }
    : { kind: 'executeQuery', name: `executeQuery: ${resource}`, address: resource };
}
