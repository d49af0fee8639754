import { Component, inject, signal, viewChild } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { Common } from '../../common/common.ts';
import { ConfirmDialog } from '../../common/confirmDialog.ts';
import { activate } from '../../layout/activate.ts';
import { Datacontext } from '../../services/datacontext.ts';
import { BaseModal } from './baseModal.ts';

interface Ligne {
  readonly id: number;
  code: string;
  readonly description: string;
}

const heights: Readonly<Record<string, number>> = { V: 100, M: 150, 1: 150 };

/** A screen to begin others from: what it loads, a grid of copies, and a dialog. */
@Component({
  selector: 'app-base',
  template: `
    <app-tools [grid]="liste">
      <button matButton="outlined" type="button" (click)="count()">Action secondaire</button>
      <button matButton="filled" type="button" (click)="open()">Action principale</button>
    </app-tools>
    <app-grid #liste label="Codes d'horaire" [rows]="lignes()" [options]="grille" (picked)="mark($event.row)">
      <ng-template gridCell="action" [of]="lignes()">
        <button matButton type="button">BOUTON</button>
      </ng-template>
    </app-grid>
  `,
  styles: `
    app-grid button {
      --mat-button-text-horizontal-padding: 4px;
    }
  `,
  host: { class: 'list-page' },
  imports: [Grid, GridCell, MatButton, Tools],
})
export class Base {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly liste = viewChild.required<Grid<Ligne>>(Grid);

  protected readonly lignes = signal<readonly Ligne[]>([]);
  protected readonly grille = this.datacontext.getGridOptions<Ligne>({
    hideSearch: true,
    selectable: 'cell',
    sort: { field: 'code' },
    rowHeight: ({ code }) => heights[code] ?? 50,
    columns: [
      { field: 'code', title: 'Code', width: 200, fixed: true, media: '(min-width: 600px)' },
      { field: 'description', title: 'Description', width: 200, media: '(min-width: 600px)' },
      {
        field: 'action',
        title: 'Actions',
        width: 100,
        sortable: false,
        filterable: false,
        exportable: false,
      },
      ...Array.from({ length: 28 }, (_, i) => ({
        field: `c${i}`,
        title: 'C',
        width: 60,
        sortable: false,
        filterable: false,
        value: ({ code }: Ligne) => code,
      })),
    ],
  });

  constructor() {
    activate({ title: 'Base', autosave: true, showOfflineMode: false, load: () => this.load() });
  }

  private load(): void {
    const codes = this.datacontext.horairecode.base.getAllLocalSync();
    const fields = ['id', 'code', 'description'];
    this.lignes.set(this.datacontext.getGridData(codes, fields) as unknown as Ligne[]);
  }

  protected async open(): Promise<void> {
    await this.common.showUibModal(
      BaseModal,
      { title: 'Ici le titre', id: 12 },
      { forceFullscreen: true, windowClass: 'base-modal' },
    );
  }

  protected async count(): Promise<void> {
    const [first] = this.liste().ordered();
    if (first) first.code = 'Coucou';
    await this.confirmDialog.show(String(this.lignes().length));
  }

  /** Copies: nothing of it reaches the codes. */
  protected mark(ligne: Ligne): void {
    ligne.code = '1';
  }
}
