import { Component, booleanAttribute, computed, inject, input, output } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import type { GridColumn } from '#kit/grid/column';
import { Grid, type GridPick } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Icon } from '#kit/icons/icon';
import { Datacontext } from '../../../../services/datacontext.ts';
import { type Ligne, couleursStatut } from './lignesSignatures.ts';

const wide = '(min-width: 1150px)';

/** Documents with their signatures: columns where there is room, else one card a document. */
@Component({
  selector: 'app-liste-documents',
  templateUrl: './liste.html',
  styleUrl: './liste.scss',
  imports: [Grid, GridCell, Icon, MatButton, MatIconButton],
})
export class ListeDocuments {
  private readonly datacontext = inject(Datacontext);
  readonly lignes = input.required<readonly Ligne[]>();
  /** Title of the list, and of its cards. */
  readonly label = input.required<string>();
  readonly columns = input.required<readonly GridColumn<Ligne>[]>();
  /** Shows the pencil of incident reports. */
  readonly canEdit = input(false);
  readonly hasToolbar = input(false, { transform: booleanAttribute });
  /** Columns whose cells don't open the document: something else stands in them. */
  readonly inerts = input<readonly string[]>([]);
  readonly sign = output<Ligne>();
  readonly edit = output<Ligne>();
  /** All weights of a document. */
  readonly poids = output<Ligne>();

  protected readonly couleurs = couleursStatut;
  protected readonly hasInitiales = computed(() => this.columns().some(({ field }) => field === 'initiales'));

  protected open({ row, field }: GridPick<Ligne>): void {
    if (!this.inerts().includes(field)) this.sign.emit(row);
  }

  protected readonly grille = computed(() =>
    this.datacontext.getGridOptions<Ligne>({
      hideToolbar: !this.hasToolbar(),
      selectable: 'cell',
      excelFileName: this.label(),
      pdfFileName: this.label(),
      columns: [
        ...this.columns().map((column) => ({ ...column, media: wide })),
        { field: 'carte', title: this.label(), value: ({ titre }) => titre, media: `not all and ${wide}` },
      ],
    }),
  );
}

export const signature: readonly GridColumn<Ligne>[] = [
  { field: 'image', title: 'Signature', width: 240, sortable: false, filterable: false, exportable: false },
  { field: 'date', title: 'Signé le', width: 150 },
];
