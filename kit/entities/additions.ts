import type { Entity, MetadataStore } from 'breeze-client';
import { mark, trackEntity } from './tracked.ts';

/**
 * Gives the entities of each type further members: accessors as they are, and plain members as fields that live on the
 * device only. The entity client sees none of them, so that none is sent, stored or exported.
 */
export function registerAdditions(store: MetadataStore, additions: Readonly<Record<string, object>>): void {
  for (const [type, members] of Object.entries(additions)) {
    const Row = class {};
    for (const [name, member] of Object.entries(Object.getOwnPropertyDescriptors(members))) {
      const accessor = 'value' in member ? deviceField(member.value) : member;
      Object.defineProperty(Row.prototype, name, { ...accessor, enumerable: false });
    }
    store.registerEntityTypeCtor(type, Row);
  }
}

function deviceField(initial: unknown): PropertyDescriptor {
  const values = new WeakMap<object, unknown>();
  return {
    configurable: true,
    get(this: Entity) {
      trackEntity(this);
      return values.has(this) ? values.get(this) : initial;
    },
    set(this: Entity, value: unknown) {
      values.set(this, value);
      mark(this);
    },
  };
}
