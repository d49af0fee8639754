import { Component, inject, resource } from '@angular/core';
import { Dots } from '#kit/loading/dots';
import { ModalFrame } from '../../../../common/modal/frame.ts';
import { Modal } from '../../../../common/modal/modal.ts';
import { Datacontext } from '../../../../services/datacontext.ts';
import { type Ligne, historiquePoids } from '../signatures/lignesSignatures.ts';
import { ListeDocuments } from '../signatures/liste.ts';
import type { Signataire } from '../signatures/signataire.ts';

interface Params {
  readonly enfantDocumentId: number;
  readonly signataire: Signataire;
}

/** All weights of a child on one authorisation, with the parents' initials. */
@Component({
  selector: 'app-historique-poids',
  template: `
    <app-modal title="Détails des poids">
      @if (poids.error()) {
        <p role="alert">Les poids n'ont pas pu être chargés.</p>
      } @else if (poids.isLoading()) {
        <app-dots />
      } @else {
        <app-liste-documents
          label="Dernière entrée"
          hasToolbar
          [lignes]="poids.value() ?? []"
          [columns]="columns"
          [inerts]="['poids', 'initiales', 'initialeLe', 'carte']"
          (sign)="sign($event)"
        />
      }
    </app-modal>
  `,
  imports: [Dots, ListeDocuments, ModalFrame],
})
export class HistoriquePoids {
  private readonly datacontext = inject(Datacontext);
  readonly modal = inject<Modal<Params, void>>(Modal);
  protected readonly poids = resource({
    loader: async () =>
      historiquePoids(
        await this.datacontext.enfant.getEnfantsPoidsDetails(this.modal.params.enfantDocumentId),
      ),
  });
  protected readonly columns = [
    { field: 'poids', title: 'Poids' },
    { field: 'initiales', title: 'Initiales', width: 240, sortable: false, filterable: false },
    { field: 'initialeLe', title: 'Initialé le' },
  ];

  protected sign(ligne: Ligne): void {
    this.modal.close();
    void this.modal.params.signataire.sign(ligne);
  }
}
