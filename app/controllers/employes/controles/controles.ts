import { Component, computed, inject, signal } from '@angular/core';
import { ChoiceField } from '#kit/fields/choice';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { Common } from '../../../common/common.ts';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import type { Listed } from '../service/dossierEvenements.ts';
import { delai } from '../service/colonnes.ts';
import { Rappel } from '../service/rappel.ts';
import { ControleEditModal } from './controleEditModal.ts';
import { type Controle, ControlesService, jourOf } from './controlesService.ts';
import { filterControles, filtres } from './filtres.ts';

/** First-aid certificates of all employees, or their impediment checks: one screen under two addresses. */
@Component({
  selector: 'app-controles',
  template: `
    <app-tools [grid]="liste">
      <app-choice hideLabel label="Échéances" [choices]="filtres" [(value)]="filtre" />
      <app-choice hideLabel label="Fonction" [choices]="fonctions()" [(value)]="fonction" />
    </app-tools>
    <app-grid
      #liste
      [label]="title"
      [loading]="activation.loading()"
      [failed]="activation.failed()"
      [rows]="found()"
      [options]="grille"
      (picked)="edit($event.row)"
    >
      <ng-template gridCell="rappelStatut" [of]="found()" let-row>
        <app-rappel [statut]="row.rappelStatut" />
      </ng-template>
    </app-grid>
  `,
  host: { class: 'list-page' },
  imports: [ChoiceField, Grid, GridCell, Rappel, Tools],
})
export class Controles {
  private readonly common = inject(Common);
  private readonly security = inject(Security);
  private readonly service = inject(ControlesService);
  private readonly kind = inject(Navigation).current().path.includes('/empechements')
    ? 'empechements'
    : 'secourismes';
  protected readonly title = this.kind === 'empechements' ? 'Empêchements' : 'Secourismes';

  protected readonly filtres = filtres(this.kind);
  protected readonly filtre = signal<number | null>(0);
  private readonly allFonctions = signal<readonly Listed[]>([]);
  protected readonly fonction = signal<number | null>(0);
  protected readonly fonctions = computed(() => [
    { value: 0, text: 'Toutes les fonctions' },
    ...this.allFonctions().map(({ id, description }) => ({ value: id, text: description })),
  ]);
  private readonly controles = signal<readonly Controle[]>([]);
  protected readonly found = computed(() =>
    filterControles(this.controles(), this.filtre() ?? 0, this.fonction() ?? 0),
  );

  protected readonly grille = inject(Datacontext).getGridOptions<Controle>({
    empty: 'Aucun employé ne correspond à ces filtres.',
    hideSearch: true,
    excelFileName: this.title,
    pdfFileName: this.title,
    sort: { field: 'completeName' },
    columns: [
      { field: 'completeName', title: 'Nom' },
      ...(this.kind === 'empechements'
        ? [
            {
              field: 'statutId',
              title: 'Statut',
              width: 120,
              media: '(min-width: 768px)',
              value: ({ statutId }: Controle) => this.service.getStatutDescription(statutId),
            },
          ]
        : []),
      {
        field: 'dueDate',
        title: 'Échéance',
        width: 120,
        kind: 'date',
        value: ({ dueDate }) => jourOf(dueDate),
      },
      { field: 'rappelStatut', ...delai },
      { field: 'note', title: 'Notes', media: '(min-width: 768px)' },
    ],
  });
  protected readonly activation = activate({
    title: this.title,
    autosave: true,
    addAllToInstallationList: true,
    load: () => this.load(),
  });

  protected async edit(controle: Controle): Promise<void> {
    const isSaved = await this.common.showUibModal(ControleEditModal, { kind: this.kind, controle });
    if (isSaved) await this.activation.reload();
  }

  private async load(): Promise<void> {
    const [fonctions, controles] = await Promise.all([
      this.service.getAllFonctions(),
      this.service.getAll(this.kind, this.security.getInstallationId()!),
    ]);
    this.allFonctions.set(fonctions);
    this.controles.set(controles);
  }
}
