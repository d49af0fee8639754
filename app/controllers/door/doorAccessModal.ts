import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { CheckField } from '#kit/fields/check';
import { Field } from '#kit/fields/field';
import { readTime } from '#kit/fields/read';
import { toTime } from '#kit/fields/write';
import { ConfirmDialog } from '../../common/confirmDialog.ts';
import { ModalFrame } from '../../common/modal/frame.ts';
import { Modal } from '../../common/modal/modal.ts';
import { working } from '../../common/working.ts';
import { type AccessModel, DoorService, type DoorWithModels, days } from './service/doorService.ts';

const flags = [
  ...days.map((day) => ({ name: `is${day}` as const, label: day })),
  { name: 'isDefautEmploye', label: 'Défaut employé' },
  { name: 'isDefautParent', label: 'Défaut parent' },
] as const;

const blank: AccessModel = {
  horaireInstallationId: 0,
  description: '',
  debut: '00:00',
  fin: '00:00',
  isLundi: false,
  isMardi: false,
  isMercredi: false,
  isJeudi: false,
  isVendredi: false,
  isSamedi: false,
  isDimanche: false,
  isDefautEmploye: false,
  isDefautParent: false,
};

interface Params {
  readonly door: DoorWithModels;
  /** Without one, a new one begins. */
  readonly model?: AccessModel;
}

/** One access model of a door. Gives true when the list has changed. */
@Component({
  selector: 'app-door-access-modal',
  template: `
    <app-modal
      title="Modèle d'accès"
      [canDelete]="!!model().horaireInstallationId"
      (deleted)="deleteDoorAccess()"
    >
      <div class="fields">
        <app-field
          class="wide"
          kind="text"
          label="Description"
          placeholder="Description"
          [maxlength]="100"
          [value]="model().description"
          (valueChange)="set({ description: $event ?? '' })"
        />
        <app-field
          kind="time"
          label="Début"
          [value]="timeOf(model().debut)"
          (valueChange)="set({ debut: toTime($event) || null })"
        />
        <app-field
          kind="time"
          label="Fin"
          [value]="timeOf(model().fin)"
          (valueChange)="set({ fin: toTime($event) || null })"
        />
      </div>
      <div class="flags">
        @for (flag of flags; track flag.name) {
          <app-check
            [label]="flag.label"
            [value]="model()[flag.name]"
            (valueChange)="toggleAccess(flag.name, $event!)"
          />
        }
      </div>
      <button modalActions matButton="filled" type="button" [disabled]="work.busy()" (click)="save()">
        Enregistrer
      </button>
    </app-modal>
  `,
  styles: `
    .fields {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: 4px 16px;
    }
    .wide {
      grid-column: 1 / -1;
    }
    /* The five working days stand below one another. */
    .flags {
      display: grid;
      grid-template: repeat(5, auto) / 1fr 1fr;
      grid-auto-flow: column;
      gap: 4px 16px;
    }
    app-field {
      margin-bottom: 8px;
    }
  `,
  imports: [CheckField, Field, MatButton, ModalFrame],
})
export class DoorAccessModal {
  readonly modal = inject<Modal<Params, true>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly service = inject(DoorService);

  protected readonly flags = flags;
  protected readonly toTime = toTime;
  protected readonly timeOf = (time: string | null) => (time && readTime(time)) || null;
  protected readonly model = signal(this.modal.params.model ?? blank);
  protected readonly work = working();

  protected set(changes: Partial<AccessModel>): void {
    this.model.update((model) => ({ ...model, ...changes }));
  }

  protected toggleAccess(flag: (typeof flags)[number]['name'], isOn: boolean): void {
    this.set({ [flag]: isOn });
  }

  protected async save(): Promise<void> {
    const model = this.model();
    const { description, debut, fin } = model;
    if (!description.trim() || !debut || !fin || debut >= fin) {
      await this.tell(
        "La description est obligatoire.\nLes heures de début et de fin sont obligatoires.\nL'heure de début doit précéder l'heure de fin.",
      );
      return;
    }
    if (!days.some((day) => model[`is${day}`])) {
      if (!(await this.confirmDialog.agrees("Vous n'avez sélectionné aucune journée.", 'OK'))) return;
    }
    await this.work(async () => {
      const { door, model: former } = this.modal.params;
      if (!former) await this.service.addDoorAccessModel(door, model);
      else if (!(await this.service.updateDoorAccessModel(model, former))) return;
      this.modal.close(true);
    });
  }

  protected async deleteDoorAccess(): Promise<void> {
    if (!(await this.confirmDialog.agrees('Voulez-vous vraiment supprimer ce modèle ?'))) return;
    await this.work(async () => {
      const outcome = await this.service.validateDeleteDoorAccessModel(this.model().horaireInstallationId);
      if (outcome === 'used') {
        await this.tell(
          "Impossible de supprimer ce modèle d'accès car il est encore associé à au moins une personne.",
        );
      }
      this.modal.close(outcome === 'ok' || undefined);
    });
  }

  private async tell(message: string): Promise<void> {
    await this.confirmDialog.show({ message, okLabel: 'OK' });
  }
}
