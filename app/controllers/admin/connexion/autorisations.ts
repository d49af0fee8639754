import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  TemplateRef,
  computed,
  contentChild,
  inject,
  input,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { SearchBox } from '#kit/fields/searchBox';
import { Grid } from '#kit/grid/grid';
import { GridCell, GridHeader } from '#kit/grid/templates';
import { Icon } from '#kit/icons/icon';
import { Dots } from '#kit/loading/dots';
import { media } from '#kit/media/media';
import { pageWidth } from '#kit/media/pageWidth';
import { matches } from '#kit/text/fold';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { once } from '../../../layout/once.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import type { Updated } from './connexionService.ts';

interface Autorisable {
  readonly id: number;
  readonly allowed: boolean;
  readonly last_access_str: string;
}

/** Which rows a change is about: all that show, one that was chosen, or several. */
type Nombre = 'all' | 'one' | 'several';

/** What two dialogs tell apart. */
export interface Sorte<T extends Autorisable> {
  /** Title of the cards where there is one list. */
  readonly titre: string;
  readonly titreAction: string;
  readonly autoriser: string;
  readonly bloquer: string;
  readonly bloques: string;
  readonly autorises: string;
  readonly fileName?: string;
  readonly hideSearchBelow500?: boolean;
  readonly sort: { readonly field: keyof T & string; readonly desc?: boolean };
  readonly recherche: (row: T) => string;
  readonly question: (allowed: boolean, nombre: Nombre) => string;
  /** Blocked rows that are shown only on demand. */
  readonly isOld?: (row: T) => boolean;
  readonly rowHeight: number;
  readonly update: (ids: readonly number[], allowed: boolean) => Promise<Updated>;
  readonly reload?: () => Promise<unknown>;
}

/** Blocked rows on the left, authorised ones on the right, and what moves them; on narrow pages one list of all. */
@Component({
  selector: 'app-autorisations',
  templateUrl: './autorisations.html',
  styleUrl: './autorisations.scss',
  imports: [Dots, Grid, GridCell, GridHeader, Icon, MatButton, MatIconButton, NgTemplateOutlet, SearchBox],
})
export class Autorisations<T extends Autorisable> {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  readonly rows = input.required<readonly T[]>();
  readonly sorte = input.required<Sorte<T>>();
  /** The rows are on their way. */
  readonly loading = input(false);
  protected readonly carte = contentChild.required<TemplateRef<{ $implicit: T }>>(TemplateRef);
  private readonly seule = viewChild<Grid<T>>('seule');

  protected readonly isNarrow = computed(() => pageWidth() < 820);
  private readonly hasSearch = media('(min-width: 500px)');
  protected readonly recherche = signal('');
  protected readonly showsOld = signal(false);
  protected readonly isSending = signal(false);

  private readonly found = computed(() => {
    const [{ recherche }, text] = [this.sorte(), this.recherche()];
    return this.rows().filter((row) => matches(recherche(row), text));
  });
  protected readonly bloques = computed(() => {
    const { isOld } = this.sorte();
    return this.found().filter((row) => !row.allowed && (this.showsOld() || !isOld?.(row)));
  });
  private readonly hidesOld = computed(
    () => !this.bloques().length && this.found().some(({ allowed }) => !allowed),
  );
  protected readonly autorises = computed(() => this.found().filter(({ allowed }) => allowed));
  /** What no longer shows is not chosen either. */
  protected readonly choisisBloques = linkedSignal<readonly T[], readonly T[]>({
    source: this.bloques,
    computation: (rows, before) => rows.filter(({ id }) => before?.value.some((row) => row.id === id)),
  });
  protected readonly choisisAutorises = linkedSignal<readonly T[], readonly T[]>({
    source: this.autorises,
    computation: (rows, before) => rows.filter(({ id }) => before?.value.some((row) => row.id === id)),
  });

  protected readonly grille = computed(() => {
    const { titre, titreAction, fileName, hideSearchBelow500, recherche, rowHeight, sort } = this.sorte();
    return this.datacontext.getGridOptions<T>({
      empty: 'Aucune connexion.',
      selectable: 'cell',
      hideSearch: hideSearchBelow500 && !this.hasSearch(),
      excelFileName: fileName,
      pdfFileName: fileName,
      sort,
      rowHeight: () => rowHeight,
      columns: [
        { field: 'carte', title: titre, value: recherche },
        { field: 'status', title: titreAction, width: 150 },
        { field: sort.field, title: '', hidden: true },
      ],
    });
  });
  protected readonly listes = computed(() => {
    const { bloques, autorises, rowHeight } = this.sorte();
    const liste = (title: string, empty: string) =>
      this.datacontext.getGridOptions<T>({
        empty,
        hideToolbar: true,
        selectable: 'multiple',
        height: 'max(280px, calc(100dvh - 210px))',
        rowHeight: () => rowHeight,
        columns: [{ field: 'carte', title, value: () => '', sortable: false, filterable: false }],
      });
    const rienDeBloque = this.hidesOld() ? 'Rien de bloqué depuis 7 jours.' : 'Rien de bloqué.';
    return { bloques: liste(bloques, rienDeBloque), autorises: liste(autorises, "Rien d'autorisé.") };
  });

  protected readonly move = once(async (rows: readonly T[], allowed: boolean, all = false) => {
    if (!rows.length) {
      await this.confirmDialog.show({ message: "Aucun emplacement n'est sélectionné.", okLabel: 'OK' });
      return;
    }
    const { question, reload, update } = this.sorte();
    const message = question(allowed, all ? 'all' : rows.length === 1 ? 'one' : 'several');
    if (!(await this.confirmDialog.agrees(message))) return;
    this.isSending.set(true);
    try {
      const ids = rows.map(({ id }) => id);
      const { message } = (await update(ids, allowed)) ?? {};
      if (message) await this.confirmDialog.show(message);
      await reload?.();
    } finally {
      this.isSending.set(false);
    }
  });

  protected moveAll(allowed: boolean): Promise<void> {
    return this.move(this.seule()?.found() ?? [], allowed, true);
  }
}
