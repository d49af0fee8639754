import { Component, computed, inject, resource, signal } from '@angular/core';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Icon } from '#kit/icons/icon';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { DocumentSignatureService } from '../service/documentSignatureService.ts';
import { missingRole } from '../service/incidentEditor.ts';
import { imageDe, momentDe, poidsDe } from './lignesDocuments.ts';

interface Entree {
  readonly id: number;
  readonly poids?: string;
  readonly initiales?: string;
  readonly date: string;
}

/** The weights of a child in one acetaminophen authorisation, each with its initials. Gives true when some were deleted. */
@Component({
  selector: 'app-poids-initiales-edit-modal',
  templateUrl: './poidsInitialesEditModal.html',
  styleUrl: './details.scss',
  imports: [Grid, GridCell, Icon, ModalFrame],
})
export class PoidsInitialesEditModal {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly service = inject(DocumentSignatureService);
  readonly modal = inject<Modal<{ readonly enfantDocumentId: number; readonly title: string }, true>>(Modal);

  protected readonly poids = resource({
    loader: () => this.datacontext.enfant.getEnfantsPoidsDetails(this.modal.params.enfantDocumentId),
  });
  protected readonly entrees = computed(() =>
    (this.poids.hasValue() ? this.poids.value() : [])
      .map(({ id, date, poids, signature }): Entree => ({
        id: id!,
        poids: poidsDe(poids),
        initiales: imageDe(signature),
        date: momentDe(date),
      }))
      .sort((a, b) => b.date.localeCompare(a.date)),
  );
  protected readonly selection = signal<readonly Entree[]>([]);
  protected readonly work = working();
  protected readonly grille = this.datacontext.getGridOptions<Entree>({
    selectable: 'multiple',
    excelFileName: this.modal.params.title,
    pdfFileName: this.modal.params.title,
    columns: [
      { field: 'poids', title: 'Poids', media: '(min-width: 701px)' },
      {
        field: 'initiales',
        title: 'Initiales',
        width: 190,
        filterable: false,
        sortable: false,
        exportable: false,
        media: '(min-width: 701px)',
      },
      {
        field: 'initialeLe',
        title: 'Initialé le',
        value: ({ initiales, date }) => (initiales ? date : ''),
        media: '(min-width: 701px)',
      },
      {
        field: 'resume',
        title: 'Dernière entrée',
        value: ({ date }) => date,
        exportable: false,
        media: '(max-width: 700px)',
      },
    ],
  });

  /** Deletes the initials of one entry, else those that are chosen. */
  protected async deleteInitiales(one?: Entree): Promise<void> {
    if (!(await this.service.canEditFiche())) {
      const message = missingRole('supprimer des initiales', 'Accès gestionnaire');
      await this.confirmDialog.show({ title: 'Autorisation', message, okLabel: 'OK' });
      return;
    }
    const ids = (one ? [one] : this.selection()).filter(({ initiales }) => initiales).map(({ id }) => id);
    if (!ids.length) {
      const message = 'Veuillez sélectionner au moins une initiale à supprimer.';
      await this.confirmDialog.show({ message, okLabel: 'OK' });
      return;
    }
    const question = one
      ? "L'initiale sélectionnée sera supprimée, veuillez confirmer."
      : 'Toutes les initiales sélectionnées seront supprimées, veuillez confirmer.';
    if (!(await this.confirmDialog.agrees(question, 'Supprimer'))) return;
    const failure = 'Une erreur est survenue durant la suppression des initiales';
    await this.work(async () => {
      try {
        if (await this.service.deleteInitiales(ids)) return this.modal.close(true);
        await this.confirmDialog.show({ message: failure, okLabel: 'OK' });
      } catch (error) {
        await this.service.tellChange(failure, error);
      }
    });
  }
}
