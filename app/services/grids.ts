import { Injectable, inject, signal } from '@angular/core';
import type { Face } from '#kit/avatar/avatar';
import { type GridOptions, valueAt } from '#kit/grid/column';
import { observed, refreshRow, rowAddClass, rowRemoveClass } from '#kit/grid/rowState';
import { Common } from '../common/common.ts';
import { events } from '../common/events.ts';

/** What a screen says of its grid; everything else is the same in the whole application. */
interface GridOptionRecord<T> extends Omit<GridOptions<T>, 'toolbar' | 'avatar'> {
  readonly hideExcel?: boolean;
  readonly hidePdf?: boolean;
  readonly hideSearch?: boolean;
  readonly hideToolbar?: boolean;
  /** Draws each row's photo or initials before its name. */
  readonly avatar?: boolean;
  /** Avatars take the person's colour. */
  readonly showCadreCouleur?: boolean;
}

/** Copies of field values, each under its path with "_" for the dots. */
type GridCopy = Record<string, unknown>;

/** How the screens set up their grids; the data context offers these operations. */
@Injectable({ providedIn: 'root' })
export class Grids {
  private readonly common = inject(Common);

  readonly getGridOptions = <T>(record: GridOptionRecord<T>) => {
    const { hideExcel, hidePdf, hideSearch, hideToolbar, avatar, showCadreCouleur, ...options } = record;
    const inPhoneApp = this.common.isMobile();
    const toolbar = (['excel', 'pdf', 'search'] as const).filter(
      (tool) =>
        !hideToolbar &&
        (tool === 'search' ? !hideSearch : !inPhoneApp && !(tool === 'excel' ? hideExcel : hidePdf)),
    );
    const exporting = signal(false);
    return {
      ...options,
      toolbar,
      excelFileName: named(options.excelFileName, '.xlsx'),
      pdfFileName: named(options.pdfFileName, '.pdf'),
      selectable: options.selectable || 'row',
      avatar: avatar ? (row: T) => faceOf(row, showCadreCouleur) : undefined,
      /** True while a PDF export runs. */
      exporting: exporting.asReadonly(),
      duringPdfExport: async (work: () => Promise<void>) => {
        this.common.broadcast(events.refreshStart);
        exporting.set(true);
        try {
          await work();
        } finally {
          exporting.set(false);
          this.common.broadcast(events.refreshEnd);
        }
      },
    };
  };

  /** Rows that are copies: changes on them don't reach the records. `total` is the inline count of the records. */
  readonly getGridData = (
    data: readonly unknown[] & { readonly inlineCount?: number },
    fields: readonly string[] = [],
  ): GridCopy[] & { total?: number } =>
    Object.assign(
      data.map((row) => observed(this.rowSelect(row, fields))),
      { total: data.inlineCount },
    );

  readonly rowSelect = (row: unknown, fields: readonly string[] = []): GridCopy =>
    Object.fromEntries(fields.map((path) => [path.replaceAll('.', '_'), valueAt(row, path)]));

  readonly select = (data: readonly unknown[], fields?: readonly string[]): GridCopy[] =>
    data.map((row) => this.rowSelect(row, fields));

  readonly refreshRow = refreshRow;
  readonly rowAddClass = rowAddClass;
  readonly rowRemoveClass = rowRemoveClass;
}

const named = (name = 'Liste', ending: string): string => (name.includes(ending) ? name : name + ending);

/** Copies hold the value of a path under its name with underscores. */
const withCopies = (...paths: string[]) =>
  paths.flatMap((path) => (path.includes('.') ? [path.replaceAll('.', '_'), path] : path));
const photos = withCopies(
  'enfant_document.personne.documentPhoto.photo',
  'photo',
  'documentPhoto.photo',
  'personne.documentPhoto.photo',
);
const initials = withCopies('initial', 'personne.initial');
const colours = withCopies(
  'enfant_document.personne.couleur_photo',
  'couleurPhoto',
  'couleur_photo',
  'personne.couleur_photo',
);

/** What an avatar shows of a row, which is an entity or a copy. Colours are stored with their alpha first: `#FF7bd148`. */
export function faceOf(row: unknown, showCadreCouleur = false): Face {
  // Each row asks at every drawing: no path is followed once a value is found.
  const first = (paths: readonly string[]): string | undefined => {
    for (const path of paths) {
      const value = valueAt(row, path);
      if (value) return value as string;
    }
    return undefined;
  };
  return {
    photo: first(photos),
    initials: first(initials),
    colour: showCadreCouleur ? first(colours)?.replace('#FF', '#') : undefined,
  };
}
