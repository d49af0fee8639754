import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ChoiceField } from '#kit/fields/choice';
import { DateTimeField } from '#kit/fields/dateTime';
import { Field } from '#kit/fields/field';
import { FocusMe } from '#kit/gestures/focusMe';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { type FollowUp, choicesOf, dateOf } from '../service/dossierEvenements.ts';
import { EventService } from '../service/eventService.ts';

interface ChangedFollowUp {
  readonly followUp: FollowUp;
  readonly isDeleted?: boolean;
}

@Component({
  selector: 'app-event-followup-edit-modal',
  template: `
    <app-modal title="Suivi" [canDelete]="!!modal.params.id" (deleted)="remove()">
      @let row = followUp();
      <div class="fields">
        <app-field
          kind="text"
          [focusMe]="true"
          label="Sujet"
          placeholder="Sujet"
          [value]="row.title"
          (valueChange)="set({ title: $event ?? '' })"
        />
        <app-choice
          label="Communication"
          [choices]="communications"
          [value]="row.communicationType"
          (valueChange)="set({ communicationType: $event! })"
        />
        <app-date-time label="Date" [value]="dateOf(row.date)" (valueChange)="set({ date: $event })" />
        <app-choice
          label="Statut"
          [choices]="statuts"
          [value]="row.status"
          (valueChange)="set({ status: $event! })"
        />
      </div>
      <button modalActions matButton="filled" type="button" [disabled]="work.busy()" (click)="save()">
        Enregistrer
      </button>
    </app-modal>
  `,
  styles: '.fields { display: grid; gap: 12px; }',
  imports: [ChoiceField, DateTimeField, Field, FocusMe, MatButton, ModalFrame],
})
export class EventFollowupEditModal {
  readonly modal = inject<Modal<FollowUp, ChangedFollowUp>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly service = inject(EventService);

  protected readonly followUp = signal(this.modal.params);
  protected readonly work = working();
  protected readonly communications = choicesOf(this.service.getCommunicationTypeList());
  protected readonly statuts = choicesOf(this.service.getFollowupStatut());
  protected readonly dateOf = dateOf;

  protected set(changes: Partial<FollowUp>): void {
    this.followUp.update((followUp) => ({ ...followUp, ...changes }));
  }

  protected async save(): Promise<void> {
    if (!this.followUp().date) {
      void this.confirmDialog.show('Pour enregistrer un suivi, vous devez choisir une date.');
      return;
    }
    const saved = await this.work(() => this.service.saveFollowup(this.followUp()));
    if (saved) this.modal.close({ followUp: { ...this.followUp(), id: saved.id } });
  }

  protected async remove(): Promise<void> {
    if (!(await this.confirmDialog.agrees('Voulez-vous vraiment supprimer ce suivi ?', 'Supprimer'))) return;
    const followUp = this.followUp();
    const isDeleted = await this.work(() => this.service.deleteFollowup(followUp.id));
    if (isDeleted) this.modal.close({ followUp, isDeleted });
  }
}
