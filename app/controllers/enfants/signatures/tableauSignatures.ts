import { Component, booleanAttribute, computed, inject, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Icon } from '#kit/icons/icon';
import { Grids } from '../../../services/grids.ts';
import type { Resume } from './tableaux.ts';

export interface Choisi {
  readonly resume: Resume;
  /** The column whose cell was tapped. */
  readonly field: string;
}

const wide = '(min-width: 768px)';

/** Counts of signed and unsigned documents, one line a type or period. Each cell opens its list. */
@Component({
  selector: 'app-tableau-signatures',
  templateUrl: './tableauSignatures.html',
  styleUrl: './tableauSignatures.scss',
  imports: [Grid, GridCell, Icon, MatButton],
})
export class TableauSignatures {
  private readonly grids = inject(Grids);
  readonly titre = input.required<string>();
  readonly resumes = input.required<readonly Resume[]>();
  /** What the table says without a line. */
  readonly vide = input(
    "Aucun document ici. Les documents à signer s'activent dans les paramètres des signatures.",
  );
  readonly feminin = input(false, { transform: booleanAttribute });
  /** Names the button that adds something; empty: there is none. */
  readonly ajouter = input('');
  readonly choisi = output<Choisi>();
  readonly ajout = output();

  protected readonly e = computed(() => (this.feminin() ? 'e' : ''));
  protected readonly grille = computed(() =>
    this.grids.getGridOptions<Resume>({
      empty: this.vide(),
      hideToolbar: true,
      selectable: 'cell',
      columns: [
        {
          field: 'resume',
          title: this.titre(),
          media: '(max-width: 767px)',
          value: ({ description }: Resume) => description,
        },
        { field: 'description', title: this.titre(), wraps: true, media: wide },
        { field: 'signed', title: `Signé${this.e()}`, kind: 'number' as const, width: 130, media: wide },
        {
          field: 'notSigned',
          title: `Non-signé${this.e()}`,
          kind: 'number' as const,
          width: 130,
          media: wide,
        },
      ].map((column) => ({ ...column, filterable: false, sortable: false })),
    }),
  );
}
