import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Grid } from '#kit/grid/grid';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { InspectionEditModal } from './inspectionEditModal.ts';
import { InspectionService, type Modele, type TypeChoix } from './inspectionService.ts';

const title = "Rapports d'inspection";

/** The templates from which visit and inspection reports are made. */
@Component({
  selector: 'app-inspection-parametres',
  template: `
    <app-tools [grid]="liste">
      <button matButton="filled" type="button" (click)="ajouter()">
        <app-icon name="fa-plus" /> Ajouter
      </button>
    </app-tools>
    <app-grid
      #liste
      [label]="title"
      [rows]="modeles()"
      [options]="grille"
      [loading]="activation.loading()"
      [failed]="activation.failed()"
      (picked)="open($event.row)"
    />
  `,
  host: { class: 'list-page' },
  imports: [Grid, Icon, MatButton, Tools],
})
export class InspectionParametres {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly inspectionService = inject(InspectionService);
  private readonly navigation = inject(Navigation);
  protected readonly title = title;
  protected readonly modeles = signal<readonly Modele[]>([]);
  private readonly typesChoix = signal<readonly TypeChoix[]>([]);

  protected readonly grille = this.datacontext.getGridOptions<Modele>({
    empty: 'Aucun rapport. « Ajouter » crée le premier.',
    hideSearch: true,
    excelFileName: title,
    pdfFileName: title,
    sort: { field: 'description' },
    columns: [{ field: 'description', title: 'Rapports' }],
  });

  protected readonly activation = activate({
    title,
    autosave: true,
    editMode: true,
    load: () => this.load(),
    back: () => this.navigation.go('/settingsMenu'),
  });

  private async load(): Promise<void> {
    const { inspectionService } = this;
    const [modeles, typesChoix] = await Promise.all([
      inspectionService.getReports(),
      inspectionService.getPersonnalizedAnswers(),
    ]);
    this.modeles.set(modeles);
    this.typesChoix.set(typesChoix);
  }

  protected async ajouter(): Promise<void> {
    const description = await this.confirmDialog.prompt({
      title: 'Ajouter',
      message: 'Description du nouveau rapport',
    });
    if (description === undefined) return;
    if (!description) return void this.confirmDialog.show('Rapport non-créé.');
    const modele = await this.inspectionService.saveReport({ id: 0, description });
    if (!modele) return;
    this.modeles.update((modeles) => [...modeles, modele]);
    await this.open(modele);
  }

  protected async open(report: Modele): Promise<void> {
    const result = await this.common.showUibModal(
      InspectionEditModal,
      { report, typesChoix: this.typesChoix() },
      { forceFullscreen: true },
    );
    if (!result) return;
    this.typesChoix.set(result.typesChoix);
    this.modeles.update((modeles) =>
      modeles.flatMap((modele) => (modele.id === report.id ? (result.report ?? []) : modele)),
    );
    if (result.isCopied) await this.activation.reload();
  }
}
