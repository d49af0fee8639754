/*
 * Edits one event type, new or existing, on values copied into signals, so the row behind the grid
 * does not change while someone types. Saving checks the values, builds a new object and sends it;
 * deleting asks for consent first. Both run through the same work wrapper, and the modal closes
 * only when that reports success.
 */
import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { CheckField } from '#kit/fields/check';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { ConfirmDialog } from '../../common/confirmDialog.ts';
import { ModalFrame } from '../../common/modal/frame.ts';
import { Modal } from '../../common/modal/modal.ts';
import { working } from '../../common/working.ts';
import { frequences } from '../admin/service/alertes.ts';
import type { EventType } from '../employes/service/dossierEvenements.ts';
import { EventService } from '../employes/service/eventService.ts';

/**
 * An id of 0 means the entry was never saved, so no deletion is offered for it. The check box
 * writes 1 or 0, not a boolean.
 */
@Component({
  selector: 'app-param-events-edit-modal',
  template: `
    <app-modal title="Événement" [canDelete]="!!modal.params.id" (deleted)="remove()">
      <app-field
        kind="text"
        label="Description"
        placeholder="Description"
        [maxlength]="100"
        [(value)]="title"
      />
      <div class="rappel">
        <app-field kind="whole" [min]="0" [max]="10" label="Rappel" [(value)]="count" />
        <app-choice label="Unité du rappel" [choices]="units" [(value)]="unit" />
      </div>
      <app-check label="Notification" [on]="1" [off]="0" [(value)]="notification" />
      <button modalActions matButton="filled" type="button" [disabled]="work.busy()" (click)="save()">
        Enregistrer
      </button>
    </app-modal>
  `,
  styles: `
    .rappel {
      display: grid;
      grid-template-columns: 1fr 2fr;
      gap: 8px;
      margin: 12px 0;
    }
  `,
  imports: [CheckField, ChoiceField, Field, MatButton, ModalFrame],
})
export class ParamEventsEditModal {
  readonly modal = inject<Modal<EventType, void>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly service = inject(EventService);

  protected readonly units = frequences;
  protected readonly title = signal<string | null>(this.modal.params.title);
  /**
   * The count comes from uniteRappel and the unit from frequenceRappel; the save puts them back
   * the same way round, so swapping them here would corrupt the reminder.
   */
  protected readonly count = signal<number | null>(this.modal.params.uniteRappel);
  protected readonly unit = signal<number | null>(this.modal.params.frequenceRappel);
  protected readonly notification = signal<number | null>(this.modal.params.notification);
  protected readonly work = working();

  protected async save(): Promise<void> {
    // A title of spaces trims to nothing and is refused. A count of 0 passes, since only null is
    // turned away.
    const [title, uniteRappel] = [this.title()?.trim(), this.count()];
    if (!title) return this.refuse('La description est obligatoire.');
    if (uniteRappel === null) return this.refuse('La durée du rappel est invalide.');
    // Spreading the original first keeps its id and type, which have no field in the form. The
    // untouched original goes along as the second argument of the save.
    const type = {
      ...this.modal.params,
      title,
      uniteRappel,
      frequenceRappel: this.unit()!,
      notification: this.notification()!,
    };
    // Without success the modal stays open and keeps what was typed.
    if (await this.work(() => this.service.saveEventsParam(type, this.modal.params))) this.modal.close();
  }

  protected async remove(): Promise<void> {
    if (!(await this.confirmDialog.agrees('Voulez-vous vraiment supprimer cet événement ?'))) return;
    if (await this.work(() => this.service.deleteEventsParam(this.modal.params.id))) this.modal.close();
  }

  private refuse(message: string): void {
    void this.confirmDialog.show(message);
  }
}
