type Fields = Readonly<Record<string, unknown>>;

/** Members of a group have no key before they are stored, but one address each. */
const keyOf = (row: unknown): unknown => {
  const { id, email } = (row ?? {}) as Fields;
  return email ? String(email).toLowerCase() : id;
};

/** The fields of a record that holds lists of rows, each under its place: "categories/12/description". */
export function places(record: object): ReadonlyMap<string, unknown> {
  const found = Object.entries(record).flatMap(([name, value]): (readonly [string, unknown])[] => {
    if (!Array.isArray(value)) return [[name, value]];
    return value
      .filter(keyOf)
      .flatMap((row: object) =>
        [...places(row)].map(([place, inner]) => [`${name}/${keyOf(row)}/${place}`, inner] as const),
      );
  });
  return new Map(found);
}

/** The record with another value in one place. */
export function withPlace<T extends object>(record: T, place: string, value: unknown): T {
  const [name = '', key, ...rest] = place.split('/');
  if (!rest.length) return { ...record, [place]: value };
  const rows = (record as Record<string, readonly object[]>)[name] ?? [];
  const changed = rows.map((row) =>
    String(keyOf(row)) === key ? withPlace(row, rest.join('/'), value) : row,
  );
  return { ...record, [name]: changed };
}
