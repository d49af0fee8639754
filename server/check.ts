import { isDrawable, tooManyPixels } from '#domain/rules/dessins';
import { refuse } from './errors.ts';
import { readTime } from './time.ts';

/** A file as a form brings it. */
export interface UploadedFile {
  readonly name: string;
  readonly content: Buffer;
}

interface Kinds {
  text: string;
  number: number;
  integer: number;
  boolean: boolean;
  /** A local date-time, `YYYY-MM-DDTHH:MM:SS`. */
  date: string;
  file: UploadedFile;
  /** A signature or sketch, as a data address. */
  drawing: string;
}
type Kind = keyof Kinds;
type Spec = Kind | `${Kind}?` | readonly [Spec] | { readonly [name: string]: Spec };

type Checked<S> = S extends `${infer K extends Kind}?`
  ? Kinds[K] | null
  : S extends Kind
    ? Kinds[S]
    : S extends readonly [infer Item]
      ? Checked<Item>[]
      : { -readonly [N in keyof S]: Checked<S[N]> };

/**
 * Reads a body or query: `check(body, { enfantId: 'text', debut: 'date?', lignes: [{ id: 'integer' }] })`.
 * Names compare without case; `?` marks what may be missing or empty, and then gives null. Bad input ends in a 400 that names the field.
 */
export function check<const S extends { readonly [name: string]: Spec }>(
  input: unknown,
  spec: S,
): Checked<S> {
  return read(input, spec, '') as Checked<S>;
}

/** No list that people choose from has as many rows, and each of them may cost several queries. */
const longestList = 20_000;

/** Reads JSON that came as text in an address or a form. */
export function parsed(text: string, refusal: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return refuse(refusal);
  }
}

function read(value: unknown, spec: Spec, path: string): unknown {
  if (typeof spec === 'string') return readValue(value, spec, path);
  if (Array.isArray(spec)) {
    // An address writes a list as text, an empty one as an empty text.
    const list = value === '' ? [] : typeof value === 'string' ? value.split(',') : (value ?? []);
    if (!Array.isArray(list)) return refuse(`${path} : liste attendue.`);
    if (list.length > longestList) return refuse(`${path} : ${longestList} éléments au plus.`);
    return list.map((item, i) => read(item, spec[0] as Spec, `${path}[${i}]`));
  }
  if (value === null || typeof value !== 'object') return refuse(`${path || 'Corps'} : objet attendu.`);
  const given = new Map(Object.entries(value).map(([name, item]) => [name.toLowerCase(), item]));
  return Object.fromEntries(
    Object.entries(spec).map(([name, inner]) => [
      name,
      read(given.get(name.toLowerCase()), inner, path ? `${path}.${name}` : name),
    ]),
  );
}

function readValue(value: unknown, spec: string, path: string): unknown {
  const kind = spec.replace('?', '') as Kind;
  if (value === undefined || value === null || (value === '' && kind !== 'text')) {
    return spec.endsWith('?') ? null : refuse(`${path} : valeur manquante.`);
  }
  const isPlain = typeof value !== 'object';
  const result = isPlain === (kind !== 'file') ? convert[kind](value as never) : undefined;
  return result ?? refuse(`${path} : valeur invalide.`);
}

/** What clients write for yes and no. */
export const truths: ReadonlyMap<string, boolean> = new Map([
  ['true', true],
  ['1', true],
  ['false', false],
  ['0', false],
]);

const convert: {
  [K in Kind]: (value: K extends 'file' ? object : string | number | boolean) => Kinds[K] | undefined;
} = {
  text: String,
  drawing: (v) => (isDrawable(String(v)) ? String(v) : refuse(`${tooManyPixels}.`)),
  number: (v) => (Number.isFinite(Number(v)) ? Number(v) : undefined),
  integer: (v) => (Number.isSafeInteger(Number(v)) ? Number(v) : undefined),
  boolean: (v) => truths.get(String(v).toLowerCase()),
  date: (v) => readTime(String(v)),
  file: (v) => ('content' in v && Buffer.isBuffer(v.content) ? (v as UploadedFile) : undefined),
};
