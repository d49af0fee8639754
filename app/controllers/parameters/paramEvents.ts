/*
 * Lists the event types of one audience at a time and opens a modal to add or change one. The
 * chosen audience is a signal that decides both what is fetched and which type a new entry gets.
 * Switching audience and returning from the modal both go through the activation's reload, which
 * is given the load below, so the grid is filled in one place only.
 */
import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatButtonToggleModule } from '@angular/material/button-toggle';
import { uniteRappel } from '#domain/entities/codes';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { Tick } from '#kit/icons/tick';
import { Common } from '../../common/common.ts';
import { Navigation } from '../../common/navigation.ts';
import { activate } from '../../layout/activate.ts';
import { Datacontext } from '../../services/datacontext.ts';
import { Security } from '../../services/security.ts';
import { frequences } from '../admin/service/alertes.ts';
import { type EventType, forWhom } from '../employes/service/dossierEvenements.ts';
import { EventService } from '../employes/service/eventService.ts';
import { ParamEventsEditModal } from './paramEventsEditModal.ts';

/** The types of events that the service keeps, for employees and for children. */
@Component({
  selector: 'app-param-events',
  template: `
    <app-tools [grid]="liste">
      <button matButton="filled" type="button" (click)="edit()">
        <app-icon name="fa-plus" />
        Ajouter
      </button>
      @if (kinds.length > 1) {
        <mat-button-toggle-group
          aria-label="Événements de"
          hideSingleSelectionIndicator
          [value]="type()"
          (change)="choose($event.value)"
        >
          @for (kind of kinds; track kind.value) {
            <mat-button-toggle [value]="kind.value">{{ kind.text }}</mat-button-toggle>
          }
        </mat-button-toggle-group>
      }
    </app-tools>
    <app-grid
      #liste
      label="Types d'événements"
      [rows]="types()"
      [options]="grille"
      [loading]="activation.loading()"
      [failed]="activation.failed()"
      (picked)="edit($event.row)"
    >
      <ng-template gridCell="notification" [of]="types()" let-row>
        <app-tick [on]="!!row.notification" />
      </ng-template>
    </app-grid>
  `,
  host: { class: 'list-page' },
  imports: [Grid, GridCell, Icon, MatButton, MatButtonToggleModule, Tick, Tools],
})
export class ParamEvents {
  private readonly common = inject(Common);
  private readonly navigation = inject(Navigation);
  private readonly service = inject(EventService);

  /**
   * A school gets the children entry alone, and the template then hides the toggle. That entry is
   * present in both cases, so the list is never empty.
   */
  protected readonly kinds = [
    ...(inject(Security).isSchool() ? [] : [{ value: forWhom.employes, text: 'Employé' }]),
    { value: forWhom.enfants, text: 'Enfant' },
  ];
  /**
   * Starts on employees, or on children for a school. It reads the field above, so it must stay
   * declared after it.
   */
  protected readonly type = signal<number>(this.kinds[0]!.value);
  protected readonly types = signal<readonly EventType[]>([]);
  protected readonly grille = inject(Datacontext).getGridOptions<EventType>({
    empty: "Aucun type d'événement. Ajoutez le premier avec « Ajouter ».",
    excelFileName: 'Événements',
    pdfFileName: 'Événements',
    selectable: 'cell',
    sort: { field: 'title' },
    columns: [
      { field: 'title', title: 'Description' },
      {
        field: 'notification',
        title: 'Notification',
        // The stored number becomes a yes or no here, the same test that the tick in the cell
        // template makes.
        value: ({ notification }) => !!notification,
        sortable: false,
        filterable: false,
      },
      {
        field: 'uniteRappel',
        title: 'Rappel',
        // Despite the names, frequenceRappel picks the unit and uniteRappel holds the count. The
        // first "x" in the unit's text gives way to the count: a text "x jours" with 3 would read
        // "3 jours". A unit that is not in the list leaves the cell without a value.
        value: ({ frequenceRappel, uniteRappel }) =>
          frequences.find(({ value }) => value === frequenceRappel)?.text.replace('x', String(uniteRappel)),
      },
    ],
  });
  protected readonly activation = activate({
    title: 'Événements',
    autosave: true,
    showOfflineMode: false,
    editMode: true,
    prime: false,
    load: () => this.load(),
    back: () => this.navigation.go('/settingsMenu'),
  });

  /**
   * The signal must change before the reload, because the load reads the audience from it.
   */
  protected choose(type: number): void {
    this.type.set(type);
    void this.activation.reload();
  }

  /**
   * The button calls this without a row, which opens a blank entry of the audience on screen; its
   * id of 0 marks it as new. A picked row is handed over itself. The list is reloaded whatever the
   * modal gave back.
   */
  protected async edit(eventType?: EventType): Promise<void> {
    const isNew = { id: 0, title: '', notification: 0, frequenceRappel: uniteRappel.aucune, uniteRappel: 0 };
    await this.common.showUibModal(ParamEventsEditModal, eventType ?? { ...isNew, type: this.type() });
    await this.activation.reload();
  }

  private async load(): Promise<void> {
    const type = this.type();
    const types = await this.service.getEventsParamList(type);
    // The audience may have changed during the request. If employees were asked for and children
    // are chosen before the answer comes, that answer no longer matches and is dropped instead of
    // filling the wrong list.
    if (type === this.type()) this.types.set(types);
  }
}
