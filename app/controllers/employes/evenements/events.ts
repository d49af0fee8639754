import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { DesktopLink } from '../../../services/desktopLink.ts';
import { Security } from '../../../services/security.ts';
import { ofEvents } from '../service/colonnes.ts';
import type { EventRow, EventType } from '../service/dossierEvenements.ts';
import { EventService } from '../service/eventService.ts';
import { Rappel } from '../service/rappel.ts';
import { type ChosenEvents, EventSearchModal } from './eventSearchModal.ts';

/** The events of employees, or those of children: the same screen under two addresses. */
@Component({
  selector: 'app-events',
  template: `
    <app-tools [grid]="liste">
      <button matButton="filled" type="button" (click)="edit(0)">
        <app-icon name="fa-plus" />
        Ajouter
      </button>
      <button ngProjectAs="app-search-box" matButton="outlined" type="button" (click)="search()">
        <app-icon name="fa-search" />
        Recherche
      </button>
      <app-desktop-link view="SuiviEvenementView" />
    </app-tools>
    <app-grid
      #liste
      label="Événements"
      [rows]="events()"
      [options]="grille"
      [loading]="loading()"
      (picked)="edit($event.row.id)"
    >
      <ng-template gridCell="rappelStatus" [of]="events()" let-row>
        <app-rappel [statut]="row.rappelStatus" />
      </ng-template>
    </app-grid>
  `,
  host: { class: 'list-page' },
  imports: [DesktopLink, Grid, GridCell, Icon, MatButton, Rappel, Tools],
})
export class Events {
  private readonly common = inject(Common);
  private readonly security = inject(Security);
  private readonly service = inject(EventService);
  private readonly isEmploye = !inject(Navigation).current().path.includes('/childEvents');

  private readonly eventsParam = signal<readonly EventType[]>([]);
  private readonly personList = signal<readonly Entity<'personne'>[]>([]);
  private readonly chosen = signal<ChosenEvents | null>(null);
  protected readonly loading = signal(false);
  protected readonly events = signal<readonly EventRow[]>([]);
  protected readonly grille = inject(Datacontext).getGridOptions<EventRow>({
    empty: 'Aucun événement. Choisissez une personne avec « Recherche », ou commencez avec « Ajouter ».',
    hideSearch: true,
    excelFileName: 'Événements',
    pdfFileName: 'Événements',
    sort: { field: 'date', desc: true },
    columns: [
      { field: 'personneNom', title: 'Nom' },
      ofEvents.date,
      ofEvents.echeance,
      ofEvents.delai,
      ofEvents.sujet,
    ],
  });

  constructor() {
    activate({ title: 'Événements', autosave: true, load: (isRefresh) => this.load(isRefresh) });
  }

  protected async search(): Promise<void> {
    const params = {
      installationId: this.security.getInstallationId()!,
      eventsParam: this.eventsParam(),
      isEmploye: this.isEmploye,
    };
    const chosen = await this.common.showUibModal(EventSearchModal, params);
    if (!chosen) return;
    this.chosen.set(chosen);
    await this.list();
  }

  protected async edit(eventId: number): Promise<void> {
    await this.service.edit({
      eventId,
      eventsParam: this.eventsParam(),
      personList: this.personList(),
      personId: this.chosen()?.personneId,
    });
    await this.list();
  }

  private async load(isRefresh: boolean): Promise<void> {
    const { service, isEmploye } = this;
    const [types, persons] = await Promise.all([
      isEmploye ? service.getEmployeEventsParamList() : service.getChildEventsParamList(),
      isEmploye ? service.getEmployeList() : service.getChildList(),
    ]);
    this.eventsParam.set(types);
    this.personList.set(persons);
    if (isRefresh) await this.list();
    else void this.search();
  }

  private async list(): Promise<void> {
    const chosen = this.chosen();
    if (!chosen) return;
    this.loading.set(true);
    try {
      const events = await this.service.getEvents(chosen);
      if (chosen === this.chosen()) this.events.set(events);
    } finally {
      this.loading.set(false);
    }
  }
}
