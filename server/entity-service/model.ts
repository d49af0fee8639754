import { services } from '#domain/entities/index';
import type { EntityType, Kind } from '#domain/entities/model';

export type ServiceName = keyof typeof services;

/** A relation as queries and metadata need it: rows of `to` whose `target` equals our `from`. */
export interface Relation {
  readonly name: string;
  readonly to: Type;
  readonly many: boolean;
  /** The foreign key stands on our side. */
  readonly owned: boolean;
  readonly from: string;
  readonly target: string;
  /** Both ends of one relation carry the same name here. */
  association: string;
}

export interface Type {
  readonly name: string;
  readonly service: ServiceName;
  readonly resources: readonly string[];
  readonly fields: ReadonlyMap<string, Kind>;
  readonly key: readonly string[];
  /** Rows made on a device carry a negative key until they are saved. */
  readonly numbered: boolean;
  /** Whether a value holds that is saved last, whatever stood there. */
  readonly lastHolds: (field: string, value: unknown) => boolean;
  /** Fields whose values only one row has; none, when there is no such limit. */
  readonly unique: readonly string[];
  /** Of these, what a second person adds counts also where it is 0. */
  readonly zeroSays: readonly string[];
  /** What a new row holds before anybody has chosen. */
  readonly begins: Readonly<Record<string, string | number>>;
  /** Fields that hold a picture or a file. */
  readonly files: readonly string[];
  /** Its deletion makes room for what the same save adds. */
  readonly splitOnce: boolean;
  readonly relations: Map<string, Relation>;
  /** Fields that may hold the temporary key of another new row. */
  readonly references: Map<string, Type>;
}

export const types: ReadonlyMap<string, Type> = compile();

export function typeNamed(name: string): Type {
  const type = types.get(name);
  if (!type) throw new Error(`No entity type ${name}`);
  return type;
}

function compile(): Map<string, Type> {
  const all = new Map<string, Type>();
  for (const [service, family] of Object.entries(services) as [ServiceName, Record<string, EntityType>][]) {
    for (const [name, declared] of Object.entries(family)) {
      const {
        key = ['id'],
        lastHolds = [],
        tapped = {},
        unique = [],
        zeroSays = [],
        begins = {},
        files = [],
      } = declared;
      all.set(name, {
        name,
        service,
        resources: [name, ...(declared.resources ?? [])],
        fields: new Map(Object.entries(declared.fields)),
        key,
        numbered: key.length === 1 && declared.fields[key[0]!] === 'Int32',
        lastHolds: (field, value) =>
          lastHolds === true || lastHolds.includes(field) || (field in tapped && tapped[field] === value),
        unique,
        zeroSays,
        begins,
        files,
        splitOnce: !!declared.splitOnce,
        relations: new Map(),
        references: new Map(),
      });
    }
  }
  for (const family of Object.values(services) as Record<string, EntityType>[]) {
    for (const [name, declared] of Object.entries(family)) relate(all, all.get(name)!, declared);
  }
  pair(all);
  refer(all);
  return all;
}

function relate(all: Map<string, Type>, type: Type, declared: EntityType) {
  const add = (name: string, [other, field]: readonly [string, string], many: boolean, owned: boolean) => {
    const to = all.get(other);
    const holder = owned ? type : to;
    if (!to || !holder?.fields.has(field)) throw new Error(`${type.name}.${name}: no ${other} by ${field}`);
    const [from, target] = owned ? [field, to.key[0]!] : [type.key[0]!, field];
    type.relations.set(name, { name, to, many, owned, from, target, association: `${type.name}_${name}` });
  };
  for (const [name, end] of Object.entries(declared.one ?? {})) add(name, end, false, true);
  for (const [name, end] of Object.entries(declared.many ?? {})) add(name, end, true, false);
  for (const [name, end] of Object.entries(declared.single ?? {})) add(name, end, false, false);
}

/** The client follows a relation in both directions only when its two ends name the same association. */
function pair(all: Map<string, Type>) {
  const open = new Map<string, Relation>();
  for (const type of all.values()) {
    for (const relation of type.relations.values()) {
      if (relation.owned) open.set(`${type.name}.${relation.from}>${relation.to.name}`, relation);
    }
  }
  for (const type of all.values()) {
    for (const relation of type.relations.values()) {
      const end = `${relation.to.name}.${relation.target}>${type.name}`;
      const other = relation.owned ? undefined : open.get(end);
      if (!other) continue;
      relation.association = other.association;
      open.delete(end);
    }
  }
}

/** Some foreign keys have no relation in the model: `horaire_id` and `horaire_tache_id` still name rows of `horaire`. */
function refer(all: Map<string, Type>) {
  for (const type of all.values()) {
    for (const field of type.fields.keys()) {
      const words = field.endsWith('_id') ? field.split('_').slice(0, -1) : [];
      while (words.length && !all.has(words.join('_'))) words.pop();
      const named = all.get(words.join('_'));
      if (named?.numbered) type.references.set(field, named);
    }
  }
  for (const type of all.values()) {
    for (const { to, from, target, owned } of type.relations.values()) {
      const [holder, field, other] = owned ? [type, from, to] : [to, target, type];
      if (other.numbered) holder.references.set(field, other);
    }
  }
}
