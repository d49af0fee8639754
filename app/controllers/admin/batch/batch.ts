import { Component, inject, signal } from '@angular/core';
import { Grid } from '#kit/grid/grid';
import { html } from '#kit/markup/markup';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { activate } from '../../../layout/activate.ts';
import { once } from '../../../layout/once.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { type BatchCommand, BatchService } from './batchService.ts';

const word = 'confirmer';

/** Runs a treatment of the client's data, after a word that nobody types by accident. */
@Component({
  selector: 'app-batch',
  template: `
    <app-grid
      label="Traitements en lot"
      [rows]="commands()"
      [options]="grille"
      [loading]="activation.loading()"
      (picked)="run($event.row)"
    />
  `,
  host: { class: 'list-page' },
  imports: [Grid],
})
export class Batch {
  private readonly batchService = inject(BatchService);
  private readonly confirmDialog = inject(ConfirmDialog);

  protected readonly commands = signal<readonly BatchCommand[]>([]);
  protected readonly grille = inject(Datacontext).getGridOptions<BatchCommand>({
    empty: 'Aucun traitement offert.',
    selectable: 'cell',
    excelFileName: 'TraitementEnlot',
    pdfFileName: 'TraitementEnlot',
    sort: { field: 'description' },
    columns: [{ field: 'description', title: 'Description' }],
  });
  protected readonly activation = activate({
    title: 'Traitement en lot',
    autosave: true,
    showOfflineMode: false,
    allInstallation: true,
    load: async () => this.commands.set(await this.batchService.getAllBatchCommands()),
  });

  protected readonly run = once(async ({ id, description }: BatchCommand) => {
    const isConfirmed = await this.confirmDialog.promptWord(word, {
      message: html`Voulez-vous vraiment exécuter le traitement en lot : ${description} ? Écrire le mot
      '<b>${word}</b>' dans le champ ci-bas pour confirmer.`,
    });
    if (!isConfirmed) return;
    await this.batchService.executeCommand(id);
    await this.confirmDialog.show('Traitement effectué.');
  });
}
