import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { writeTime } from '#kit/fields/write';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Icon } from '#kit/icons/icon';
import { Tick } from '#kit/icons/tick';
import { houseTime } from '#kit/timing/house';
import { Common } from '../../../common/common.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { type FollowUp, choicesOf, dateOf } from '../service/dossierEvenements.ts';
import { EventService } from '../service/eventService.ts';
import { EventFollowupEditModal } from './eventFollowupEditModal.ts';

interface Params {
  readonly followUps: readonly FollowUp[];
  /** The event. */
  readonly parentId: number;
}

/** What was done about an event later. */
@Component({
  selector: 'app-event-followup-modal',
  template: `
    <app-modal title="Suivis">
      <app-grid label="Suivis" [rows]="followUps()" [options]="grille" (picked)="edit($event.row)">
        <ng-template gridCell="status" [of]="followUps()" let-row>
          <app-tick [on]="!!row.status" yes="Complété" no="En cours" />
        </ng-template>
      </app-grid>
      <button modalActions matButton="outlined" type="button" (click)="add()">
        <app-icon name="fa-plus" />
        Ajouter
      </button>
    </app-modal>
  `,
  styles: `
    app-grid {
      height: min(480px, 60dvh);
    }
    @media (min-width: 992px) {
      app-grid {
        width: 840px;
      }
    }
  `,
  imports: [Grid, GridCell, Icon, MatButton, ModalFrame, Tick],
})
export class EventFollowupModal {
  readonly modal = inject<Modal<Params, void>>(Modal);
  private readonly common = inject(Common);
  private readonly service = inject(EventService);

  protected readonly followUps = signal(this.modal.params.followUps);
  protected readonly grille = inject(Datacontext).getGridOptions<FollowUp>({
    empty: 'Aucun suivi. Inscrivez le premier avec « Ajouter ».',
    hideSearch: true,
    excelFileName: 'Suivis',
    pdfFileName: 'Suivis',
    sort: { field: 'date', desc: true },
    columns: [
      { field: 'date', title: 'Date', width: 130, kind: 'date', value: ({ date }) => dateOf(date) },
      { field: 'heure', title: 'Heure', width: 90, value: ({ date }) => writeTime(dateOf(date)) },
      {
        field: 'communicationType',
        title: 'Communication',
        width: 160,
        media: '(min-width: 600px)',
        values: choicesOf(this.service.getCommunicationTypeList()),
      },
      { field: 'title', title: 'Sujet', wraps: true },
      { field: 'status', title: 'Complété', width: 120, values: choicesOf(this.service.getFollowupStatut()) },
    ],
  });

  protected add(): Promise<void> {
    const { parentId } = this.modal.params;
    return this.edit({
      id: 0,
      parentId,
      date: houseTime(),
      communicationType: 0,
      title: '',
      status: 0,
    });
  }

  protected async edit(followUp: FollowUp): Promise<void> {
    const changed = await this.common.showUibModal(EventFollowupEditModal, followUp);
    if (!changed) return;
    const others = this.followUps().filter(({ id }) => id !== changed.followUp.id);
    this.followUps.set(changed.isDeleted ? others : [...others, changed.followUp]);
  }
}
