import type { Face } from '../avatar/avatar.ts';
import type { Choice } from '../fields/choice.ts';
import { toTime, writeDate, writeNumber } from '../fields/write.ts';

export type Kind = 'text' | 'number' | 'date' | 'time' | 'boolean' | 'choice';

export interface GridColumn<T = never> {
  /** Path of the value in the row, such as `personne.nom`; names the column for templates, sorting and filters. */
  readonly field: string;
  readonly title: string;
  /** What is sorted, filtered, searched and exported, when it is not the value of the field. */
  readonly value?: (row: T) => unknown;
  /** What files hold, when a list has no room for all of it. */
  readonly inFile?: (row: T) => unknown;
  /** Told by the first value when absent. */
  readonly kind?: Kind;
  readonly format?: (value: unknown) => string;
  /** A choice among few values, each with its text. */
  readonly values?: readonly Choice<unknown>[];
  /** Pixels; columns without a width share what is left. */
  readonly width?: number;
  /** The column shows while the window matches, such as `(min-width: 600px)`. */
  readonly media?: string;
  /** Stays in place while the others scroll sideways. */
  readonly fixed?: boolean;
  /** Long texts show whole, on several lines. */
  readonly wraps?: boolean;
  /** A heading above this column and the neighbours that share it. */
  readonly heading?: string;
  /** `grouped`: the column hides only while its values are the headings of the groups. */
  readonly hidden?: boolean | 'grouped';
  readonly sortable?: boolean;
  /** `multiple`: a list of the values to tick. */
  readonly filterable?: boolean | 'multiple';
  readonly groupable?: boolean;
  /** `pdf`: left out of the spreadsheet only. A hidden column goes into files when this is `true`. */
  readonly exportable?: boolean | 'pdf';
  readonly editable?: boolean | ((row: T) => boolean);
  /** What is wrong with a new value, if anything. */
  readonly check?: (value: unknown, row: T) => string | null | undefined;
  /** Takes a new value, when it doesn't simply go into the field. */
  readonly set?: (row: T, value: unknown) => void;
}

export interface GridSort {
  readonly field: string;
  readonly desc?: boolean;
}

export interface GridOptions<T = never> {
  readonly columns: readonly GridColumn<T>[];
  readonly toolbar?: readonly ('excel' | 'pdf' | 'search')[];
  readonly excelFileName?: string;
  readonly pdfFileName?: string;
  /** `row`: a click selects its row. `multiple`: rows have boxes. `cell`: a click selects one cell. */
  readonly selectable?: 'row' | 'cell' | 'multiple';
  readonly sort?: GridSort;
  /** The rows stand in groups of equal values of this field, each with its count. */
  readonly group?: string;
  /** Without a single row: what would stand here, and how to begin. */
  readonly empty?: string | (() => string);
  /** What a group's heading says, in place of "Lu (3)"; `text` is the value as its column shows it. */
  readonly groupText?: (text: string, rows: readonly T[]) => string;
  /** The box in the head stands for all rows, not only for those that search and filters let through. */
  readonly marksAll?: boolean;
  /** Pixels, where rows are higher than one line or differ among themselves. */
  readonly rowHeight?: (row: T) => number;
  /** Pixels of most rows in a wide window, where the list reaches down to the end of the page: it is then drawn faster. */
  readonly usualHeight?: number;
  /** New values wait in the grid until all of them are saved together. */
  readonly batch?: boolean;
  /** The user may drag columns. */
  readonly reorderable?: boolean;
  /** The user may drag rows, as long as they stand in their own order. */
  readonly rowReorder?: boolean;
  /** Field that tells rows apart; `id` when absent. */
  readonly key?: string;
  readonly avatar?: (row: T) => Face;
  readonly rowClass?: (row: T) => string;
  /** Runs a PDF export, which takes a moment with thousands of rows. */
  readonly duringPdfExport?: (work: () => Promise<void>) => Promise<void>;
  /** A CSS height; without one the grid is as high as its rows, up to the space that it has. */
  readonly height?: string;
}

/** Avatars stand in the first column that has a title. */
export const withAvatar = <T>({ avatar, columns }: GridOptions<T>): GridColumn<T> | undefined =>
  avatar && columns.find(({ title }) => title.trim());

/** Follows a path from record to record. An empty value ends the walk; a text or a number on the way gives nothing. */
export function valueAt(row: unknown, path: string): unknown {
  let value = row;
  for (const name of path.split('.')) {
    if (!value) return value;
    if (typeof value !== 'object') return undefined;
    value = (value as Record<string, unknown>)[name];
  }
  return value;
}

export const valueOf = <T>(column: GridColumn<T>, row: T): unknown =>
  column.value ? column.value(row) : valueAt(row, column.field);

/** The kind of a column, told by one of its values when the column doesn't say it. */
export function kindOf(column: Pick<GridColumn, 'kind' | 'values'>, value: unknown): Kind {
  if (column.kind) return column.kind;
  if (column.values) return 'choice';
  if (value instanceof Date) return 'date';
  return typeof value === 'number' || typeof value === 'boolean' ? (typeof value as 'number') : 'text';
}

const yesNo: readonly Choice<unknown>[] = [
  { value: true, text: 'Oui' },
  { value: false, text: 'Non' },
];

/** What can be chosen in a column of few values, or of yes and no. */
export const choicesOf = ({ values = yesNo }: Pick<GridColumn, 'values'>): readonly Choice<unknown>[] =>
  values;

/** The address of a picture, drawn by a template. */
export const isPicture = (value: unknown): value is string =>
  typeof value === 'string' && value.startsWith('data:image/');

/** The value as a reader sees it, on screen, in filters and in exports; a picture has no text. */
export function textOf(column: Pick<GridColumn, 'format' | 'values' | 'kind'>, value: unknown): string {
  if (column.values) {
    // A number and its text form are the same choice.
    return column.values.find((choice) => choice.value == value)?.text ?? String(value ?? '');
  }
  if (value === null || value === undefined) return '';
  if (column.format) return column.format(value);
  if (value instanceof Date) return writeDate(value);
  if (column.kind === 'time') return toTime(value as string);
  if (typeof value === 'boolean') return value ? 'Oui' : 'Non';
  if (isPicture(value)) return '';
  return typeof value === 'number' ? writeNumber(value) : String(value);
}

/** The headings above neighbouring columns, each with the number of columns under it; none when no column has one. */
export function headingsOf(
  columns: readonly Pick<GridColumn, 'heading'>[],
): readonly { readonly text: string; readonly span: number }[] {
  const headings: { text: string; span: number }[] = [];
  for (const { heading: text = '' } of columns) {
    const last = headings.at(-1);
    if (last?.text === text) last.span++;
    else headings.push({ text, span: 1 });
  }
  return headings.some(({ text }) => text) ? headings : [];
}

/** Files have room for what a narrow window leaves out, and for what stands in them alone. */
export function isExported(
  { hidden, exportable, media }: Pick<GridColumn, 'hidden' | 'exportable' | 'media'>,
  isShown: boolean,
  fileName: string,
): boolean {
  if (exportable === false || (exportable === 'pdf' && fileName.endsWith('.xlsx'))) return false;
  return isShown || (hidden ? exportable === true : /min-width/.test(media ?? ''));
}

/** A heading alone, as above the days of a month, keeps all of its width. */
export const hasMenu = ({ title, sortable, filterable }: Omit<GridColumn, 'value'>): boolean =>
  !!title.trim() && (sortable !== false || filterable !== false);
