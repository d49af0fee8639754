import { Component, type OnInit, booleanAttribute, inject, input, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { Datacontext } from '../../../services/datacontext.ts';
import { ofEvents, roomy } from './colonnes.ts';
import { type EventRow, type EventType, choicesOf } from './dossierEvenements.ts';
import { EventService } from './eventService.ts';
import { Rappel } from './rappel.ts';

/** What happened with an employee, or with a child: `<app-evenements-personne enfants [personne]="enfant" />`. */
@Component({
  selector: 'app-evenements-personne',
  template: `
    <app-tools [grid]="liste">
      <button matButton="filled" type="button" (click)="edit(0)"><app-icon name="fa-plus" /> Ajouter</button>
    </app-tools>
    <app-grid
      #liste
      label="Événements"
      [loading]="loading()"
      [rows]="events()"
      [options]="grille"
      (picked)="edit($event.row.id)"
    >
      <ng-template gridCell="rappelStatus" [of]="events()" let-row>
        <app-rappel [statut]="row.rappelStatus" />
      </ng-template>
    </app-grid>
  `,
  styles: `
    app-grid {
      margin-top: 12px;
    }
  `,
  imports: [Grid, GridCell, Icon, MatButton, Rappel, Tools],
})
export class EvenementsPersonne implements OnInit {
  private readonly datacontext = inject(Datacontext);
  private readonly service = inject(EventService);

  readonly personne = input.required<Entity<'personne'>>();
  /** The types are those of children. */
  readonly enfants = input(false, { transform: booleanAttribute });

  protected readonly loading = signal(true);
  protected readonly events = signal<readonly EventRow[]>([]);
  private readonly types = signal<readonly EventType[]>([]);
  protected readonly grille = this.datacontext.getGridOptions<EventRow>({
    empty: 'Aucun événement. Inscrivez le premier avec « Ajouter ».',
    hideSearch: true,
    excelFileName: 'Événements',
    pdfFileName: 'Événements',
    sort: { field: 'date', desc: true },
    columns: [
      {
        field: 'installationId',
        title: 'Installation',
        media: roomy,
        value: ({ installationId }) =>
          installationId && this.datacontext.installation.getLocalById(installationId)?.nom,
      },
      {
        field: 'suiviId',
        title: 'Type',
        value: ({ suiviId }) => this.types().find(({ id }) => id === suiviId)?.title,
      },
      ofEvents.date,
      {
        field: 'status',
        title: 'Statut',
        width: 110,
        media: roomy,
        value: ({ status }) =>
          choicesOf(this.service.getEventStatut()).find(({ value }) => value === status)?.text,
      },
      ofEvents.echeance,
      ofEvents.delai,
      ofEvents.sujet,
    ],
  });

  ngOnInit(): void {
    void this.load();
  }

  protected async edit(eventId: number): Promise<void> {
    const person = this.personne();
    await this.service.edit({ eventsParam: this.types(), eventId, person, personId: person.id! });
    await this.load();
  }

  private async load(): Promise<void> {
    const [types, events] = await Promise.all([
      this.enfants() ? this.service.getChildEventsParamList() : this.service.getEmployeEventsParamList(),
      this.service.getAllEventsFromPerson(this.personne().id!),
    ]);
    this.types.set(types);
    this.events.set(events);
    this.loading.set(false);
  }
}
