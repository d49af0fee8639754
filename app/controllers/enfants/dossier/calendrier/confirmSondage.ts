import { DatePipe } from '@angular/common';
import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { Field } from '#kit/fields/field';
import { ConfirmDialog } from '../../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../../common/modal/frame.ts';
import { Modal } from '../../../../common/modal/modal.ts';
import { once } from '../../../../layout/once.ts';
import { Datacontext } from '../../../../services/datacontext.ts';
import { tellFailure } from '../../../../services/failure.ts';
import type { Dossier } from '../dossier.ts';

/** By which a parent says that the days of a survey are right. */
@Component({
  selector: 'app-confirm-sondage',
  template: `
    <app-modal title="Confirmation du sondage">
      <p>
        Je confirme que le sondage pour la période du {{ sondage.dateDebut | date: 'yyyy-MM-dd' }} au
        {{ sondage.dateFin | date: 'yyyy-MM-dd' }} a été complété pour mon enfant.
      </p>
      <app-field
        kind="text"
        rows="4"
        label="Autres informations pertinentes"
        [maxlength]="255"
        [hint]="(note()?.length ?? 0) + ' / 255'"
        [(value)]="note"
      />
      <button modalActions matButton="filled" type="button" [disabled]="isBusy()" (click)="confirm()">
        Confirmer
      </button>
    </app-modal>
  `,
  imports: [DatePipe, Field, MatButton, ModalFrame],
})
export class ConfirmSondage {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  readonly modal =
    inject<Modal<{ readonly dossier: Dossier; readonly sondage: Entity<'horaire_sondage'> }, boolean>>(Modal);
  protected readonly sondage = this.modal.params.sondage;
  protected readonly note = signal<string | null>(null);
  protected readonly isBusy = signal(false);

  protected readonly confirm = once(async () => {
    const { dossier, sondage } = this.modal.params;
    this.isBusy.set(true);
    try {
      await this.datacontext.horaire_periode.addSondageAnswer({
        horaire_sondage_id: sondage.id,
        parent_id: dossier.responsable()?.id ?? null,
        personne_id: dossier.id,
        note: this.note(),
      });
      this.modal.close(true);
    } catch (error) {
      await tellFailure(this.confirmDialog, "Votre réponse n'a pas pu être enregistrée", error);
    } finally {
      this.isBusy.set(false);
    }
  });
}
