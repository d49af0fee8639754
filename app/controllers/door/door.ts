import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ChoiceField } from '#kit/fields/choice';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { EmptyIcon } from '#kit/icons/emptyIcon';
import { Icon } from '#kit/icons/icon';
import { Tick } from '#kit/icons/tick';
import { Common } from '../../common/common.ts';
import { Navigation } from '../../common/navigation.ts';
import { activate } from '../../layout/activate.ts';
import { once } from '../../layout/once.ts';
import { Datacontext } from '../../services/datacontext.ts';
import { SynchroService } from '../../services/synchroService.ts';
import { DoorAccessModal } from './doorAccessModal.ts';
import { type AccessModel, DoorService, type DoorWithModels, days } from './service/doorService.ts';

const flags = [
  ...days.map((day) => ({ field: `is${day}` as const, title: day })),
  { field: 'isDefautEmploye', title: 'Défaut employé' },
  { field: 'isDefautParent', title: 'Défaut parent' },
] as const;

const labelOf = ({ nomInstallation, porte }: DoorWithModels) => `${nomInstallation} - ${porte}`;

/** When badges open each of the doors. */
@Component({
  selector: 'app-door',
  template: `
    @if (door(); as door) {
      <app-tools [grid]="liste">
        <button matButton="filled" type="button" (click)="edit()">
          <app-icon name="fa-plus" />
          Ajouter
        </button>
        <app-choice
          hideLabel
          label="Porte"
          [choices]="choices()"
          [value]="door.tableauId"
          (valueChange)="selected.set($event)"
        />
        <button matButton type="button" (click)="syncDoor()">
          <app-icon name="fa-sync" /> Synchroniser les portes
        </button>
      </app-tools>
      <app-grid
        #liste
        label="Modèles d'accès"
        [rows]="door.access"
        [options]="grille()"
        [loading]="activation.loading()"
        [failed]="activation.failed()"
        (picked)="edit($event.row)"
      >
        @for (flag of flags; track flag.field) {
          <ng-template [gridCell]="flag.field" [of]="door.access" let-row>
            <app-tick [on]="!!row[flag.field]" />
          </ng-template>
        }
      </app-grid>
    } @else if (!activation.loading()) {
      <p class="notice">
        <app-empty-icon />
        {{
          activation.failed()
            ? "Les portes n'ont pas pu être chargées."
            : "Aucune porte : celles qui lisent les puces d'accès apparaissent ici."
        }}
      </p>
    }
  `,
  host: { class: 'list-page' },
  imports: [ChoiceField, EmptyIcon, Grid, GridCell, Icon, MatButton, Tick, Tools],
})
export class Door {
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly service = inject(DoorService);
  private readonly synchroService = inject(SynchroService);

  protected readonly flags = flags;
  private readonly doors = signal<readonly DoorWithModels[]>([]);
  protected readonly choices = computed(() =>
    this.doors().map((door) => ({ value: door.tableauId, text: labelOf(door) })),
  );
  protected readonly selected = signal<number | null>(null);
  /** The chosen one; the first where there is none, or no longer. */
  protected readonly door = computed(
    () => this.doors().find(({ tableauId }) => tableauId === this.selected()) ?? this.doors()[0],
  );
  protected readonly grille = computed(() => {
    const door = this.door();
    const name = `Modèle d'accès - ${door ? labelOf(door).replace('.', ' ') : ''}`;
    return this.datacontext.getGridOptions<AccessModel>({
      empty: "Aucun modèle d'accès. Ajoutez le premier avec « Ajouter ».",
      hideSearch: true,
      key: 'horaireInstallationId',
      excelFileName: name,
      pdfFileName: name,
      sort: { field: 'description' },
      columns: [
        { field: 'description', title: 'Description' },
        { field: 'debut', title: 'Début', width: 90 },
        { field: 'fin', title: 'Fin', width: 90 },
        ...flags.map((flag) => ({
          ...flag,
          width: flag.title.length > 8 ? 120 : 84,
          sortable: false,
          filterable: false,
        })),
      ],
    });
  });
  protected readonly activation = activate({
    title: "Modèle d'accès",
    autosave: true,
    allInstallation: true,
    editMode: true,
    load: async () => this.doors.set(await this.service.getAllDoorAccessModel()),
    back: () => this.navigation.go('/settingsMenu'),
  });

  protected readonly syncDoor = once(() => this.synchroService.doorMenu());

  protected async edit(model?: AccessModel): Promise<void> {
    const door = this.door()!;
    if (await this.common.showUibModal(DoorAccessModal, { door, model })) await this.activation.reload();
  }
}
