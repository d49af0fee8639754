import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ProblemsOf } from '#kit/entities/problemsOf';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { ModalFrame } from '../../../../common/modal/frame.ts';
import { Modal } from '../../../../common/modal/modal.ts';
import { Datacontext } from '../../../../services/datacontext.ts';

export interface SanteParams {
  readonly kind: 'allergie' | 'medicament';
  readonly enfantId: string;
  /** Absent for a new one. */
  readonly id?: number | null;
  /** What to do without anything to choose. */
  readonly aideListe: string;
}

/** An allergy or a drug of a child. It waits for the save of the file; closing the window takes back what was changed in it. */
@Component({
  selector: 'app-sante-modal',
  template: `
    <app-modal
      [title]="allergie ? 'Allergie' : 'Médicament'"
      [leave]="cancel"
      [canDelete]="!!modal.params.id"
      (deleted)="remove()"
    >
      <div class="champs">
        @if (allergie; as ligne) {
          <app-choice
            label="Allergie"
            required
            [choices]="choix"
            [(value)]="ligne.allergie_id"
            [problemsOf]="[ligne, 'allergie_id']"
          />
          <app-field kind="text" rows="3" label="Note" placeholder="Notes" [(value)]="ligne.note" />
        }
        @if (medicament; as ligne) {
          <app-choice
            label="Médicament"
            required
            [choices]="choix"
            [(value)]="ligne.medicament_id"
            [problemsOf]="[ligne, 'medicament_id']"
          />
          @if (!choix.length) {
            <p class="info-box">Aucun médicament&nbsp;: {{ modal.params.aideListe }}</p>
          }
          <app-field kind="text" rows="3" label="Note" placeholder="Notes" [(value)]="ligne.note" />
        }
      </div>
      <button modalActions matButton="filled" type="button" (click)="save()">Enregistrer</button>
    </app-modal>
  `,
  styles: `
    .champs {
      display: grid;
      gap: 12px;
    }
  `,
  imports: [ChoiceField, Field, MatButton, ModalFrame, ProblemsOf],
})
export class SanteModal {
  private readonly datacontext = inject(Datacontext);
  private readonly edition = this.datacontext.edit();
  readonly modal = inject<Modal<SanteParams, void>>(Modal);
  protected readonly allergie = this.modal.params.kind === 'allergie' ? this.allergieOf() : null;
  protected readonly medicament = this.modal.params.kind === 'medicament' ? this.medicamentOf() : null;
  protected readonly choix = (this.allergie
    ? this.datacontext.allergie.base.getAllLocalSync()
    : this.datacontext.medicament.base.getAllLocalSync()
  ).map(({ id, description }) => ({ value: id, text: description ?? '' }));

  protected save(): void {
    if (this.datacontext.validate()) this.modal.close();
  }

  protected readonly cancel = (): void => {
    this.edition.cancel(true);
    this.modal.close();
  };

  protected remove(): void {
    const { allergie_personne, medicament } = this.datacontext;
    if (this.allergie) allergie_personne.base.remove(this.allergie);
    if (this.medicament) medicament.removeMedicamentPersonne(this.medicament);
    this.modal.close();
  }

  private allergieOf() {
    const { id, enfantId: personne_id } = this.modal.params;
    const { base } = this.datacontext.allergie_personne;
    return id ? base.getLocalById(id) : base.create({ personne_id });
  }

  private medicamentOf() {
    const { id, enfantId } = this.modal.params;
    const { medicament } = this.datacontext;
    return id
      ? medicament.getAllPersonneSync(enfantId).find((row) => row.id === id)!
      : Object.assign(medicament.createMedicamentPersonne(), { personne_id: enfantId });
  }
}
