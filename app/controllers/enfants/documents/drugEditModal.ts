import { Component, computed, inject, resource } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { imageDe, jourDe } from './lignesDocuments.ts';

type Autorisation = Pick<
  Entity<'enfant_document_autorisation_medicament'>,
  'autorisation_debut' | 'autorisation_fin' | 'autorisation_fin_frequentation'
>;

/** The days for which a drug is authorised; empty when they are not told plainly. */
export function dureeDe(autorisation: Autorisation): string {
  const { autorisation_debut: debut, autorisation_fin: fin } = autorisation;
  const sansFin = !!autorisation.autorisation_fin_frequentation;
  if (!debut || !fin === !sansFin) return '';
  return `Du ${jourDe(debut)} ${sansFin ? "jusqu'à la fin de fréquentation" : `au ${jourDe(fin)}`}`;
}

/** The drugs that a child's parents have authorised in one document. */
@Component({
  selector: 'app-drug-edit-modal',
  templateUrl: './drugEditModal.html',
  styleUrl: './details.scss',
  imports: [Grid, GridCell, ModalFrame],
})
export class DrugEditModal {
  private readonly datacontext = inject(Datacontext);
  readonly modal = inject<Modal<{ readonly enfantDocumentId: number; readonly title: string }, void>>(Modal);

  protected readonly autorisations = resource({
    loader: () =>
      this.datacontext.enfant.getAllAutorisationMedicamentByDocId(this.modal.params.enfantDocumentId),
  });
  protected readonly lignes = computed(() =>
    (this.autorisations.hasValue() ? this.autorisations.value() : [])
      .map((autorisation) => ({
        id: autorisation.id!,
        medicament: autorisation.medicament_description ?? '',
        // Her parents' signature still stands there: nobody must give the drug for it.
        duree: autorisation.revocated ? 'Révoquée' : dureeDe(autorisation),
        signature: imageDe(autorisation.signature),
        signeLe: jourDe(autorisation.signature_date),
      }))
      .sort((a, b) => a.id - b.id),
  );
  protected readonly grille = this.datacontext.getGridOptions<ReturnType<typeof this.lignes>[number]>({
    excelFileName: this.modal.params.title,
    pdfFileName: this.modal.params.title,
    columns: [
      { field: 'medicament', title: 'Médicament', wraps: true, media: '(min-width: 701px)' },
      { field: 'duree', title: 'Durée', width: 220, wraps: true, media: '(min-width: 701px)' },
      {
        field: 'signature',
        title: 'Signature',
        width: 190,
        filterable: false,
        sortable: false,
        exportable: false,
        media: '(min-width: 701px)',
      },
      {
        field: 'resume',
        title: 'Dernière entrée',
        value: ({ medicament }) => medicament,
        exportable: false,
        media: '(max-width: 700px)',
      },
    ],
  });
}
