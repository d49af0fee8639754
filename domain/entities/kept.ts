const memory = new WeakMap<object, Map<string, { readonly text: string; readonly value: Date }>>();

/**
 * The date that a text field of an entity shows. The same text gives the same object: a date field of a form that is
 * bound to it would otherwise see a change at every reading.
 */
export function keptDate(entity: object, field: string, text: string, read: (text: string) => Date): Date {
  const fields = memory.get(entity) ?? new Map();
  memory.set(entity, fields);
  if (fields.get(field)?.text !== text) fields.set(field, { text, value: read(text) });
  return fields.get(field).value;
}
