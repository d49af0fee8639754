/*
 * Builds two entities per relation, from nothing but key values, and checks that the breeze client
 * links them through the metadata made for their service. Each relation gets its foreign key set
 * on the side that holds it; then the navigation property has to lead to the other entity.
 */
import { EntityManager, MetadataStore, NamingConvention } from 'breeze-client';
import { ModelLibraryBackingStoreAdapter } from 'breeze-client/adapter-model-library-backing-store';
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { metadataOf } from './metadata.ts';
import { types, type Type } from './model.ts';

ModelLibraryBackingStoreAdapter.register();

/** The key values of the n-th row of a type. */
const keyOf = (type: Type, n: number): Record<string, unknown> =>
  Object.fromEntries(
    type.key.map((field) => {
      const kind = type.fields.get(field);
      // The number tells the rows apart: a type related to itself still gets two different keys, 1
      // and 2.
      return [field, kind === 'String' ? `clé ${n}` : kind === 'DateTime' ? new Date(2030, 0, n) : n];
    }),
  );

for (const service of ['Breeze', 'BreezeTV', 'BreezeJira'] as const) {
  test(`the entity client follows every relation of ${service} by its key`, () => {
    const metadataStore = new MetadataStore({ namingConvention: NamingConvention.none });
    metadataStore.importMetadata(metadataOf(service));
    for (const type of types.values()) {
      if (type.service !== service) continue;
      for (const { name, to, many, owned, from, target } of type.relations.values()) {
        // A fresh manager per relation: the keys 1 and 2 come back in the next round and would
        // collide in a shared cache.
        const manager = new EntityManager({ serviceName: service, metadataStore });
        const [own, other] = [keyOf(type, 1), keyOf(to, 2)];
        if (owned) own[from] = other[target];
        else other[target] = own[from];
        const near = manager.createEntity(to.name, other);
        const found: unknown = (manager.createEntity(type.name, own) as unknown as Record<string, unknown>)[
          name
        ];
        assert.ok(many ? (found as unknown[]).includes(near) : found === near, `${type.name}.${name}`);
      }
    }
  });
}
