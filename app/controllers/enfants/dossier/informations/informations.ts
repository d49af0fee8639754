import { Component, computed, inject, signal } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { estFerme, estFini } from '#domain/rules/arriveeDepart';
import { de, prenomNom } from '#domain/rules/noms';
import { CheckField } from '#kit/fields/check';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { ProblemsOf } from '#kit/entities/problemsOf';
import { live } from '#kit/entities/live';
import { writeDate } from '#kit/fields/write';
import { today } from '#kit/timing/house';
import { ConfirmDialog } from '../../../../common/confirmDialog.ts';
import { Datacontext } from '../../../../services/datacontext.ts';
import type { Puce } from '../../../../services/puces/puceDialog.ts';
import { PuceSelector } from '../../../../services/puces/puceSelector.ts';
import { statutsDossier } from '../../liste/statutsDossier.ts';
import { Dossier } from '../dossier.ts';
import { Puces } from '../../../puces/service/puces.ts';

/** Who the child is, where she lives, and her attendance badge. */
@Component({
  selector: 'app-informations',
  templateUrl: './informations.html',
  styleUrl: './informations.scss',
  imports: [CheckField, ChoiceField, Field, ProblemsOf, PuceSelector],
})
export class Informations {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly puces = inject(Puces);
  protected readonly dossier = inject(Dossier);

  protected readonly statuts = statutsDossier;
  /** Whoever closes a file before the last day reads that the child is still looked for. */
  protected attendu(enfant: Entity<'personne'>): string {
    if (!estFerme(enfant)) return '';
    return estFini(enfant, today())
      ? "Sans date de départ à venir, l'enfant n'est plus attendu."
      : `L'enfant est attendu jusqu'à son dernier jour, le ${writeDate(enfant.date_depart!)}.`;
  }
  protected readonly groupesAge = live(() =>
    this.datacontext.groupe_age.base
      .getAllLocalSync({ order: 'description' })
      .map(({ id, description }) => ({ value: id, text: description ?? '' })),
  );
  protected readonly groupes = live(() =>
    this.datacontext.milieu_familial.getActiveLocal().map(({ id, nom }) => ({ value: id, text: nom ?? '' })),
  );
  protected readonly canEditGroupeAge = computed(
    () => this.dossier.isEditableEduc || this.dossier.isEditable19(),
  );
  protected readonly puce = signal<Puce | null>(null);

  constructor() {
    if (this.dossier.isEditableEduc) void this.loadPuce();
  }

  private async loadPuce(): Promise<void> {
    this.puce.set(await this.puces.ofPerson(this.dossier.id));
  }

  protected async selectPuce(puce: Puce): Promise<void> {
    await this.puces.give(this.dossier.enfant()!, puce);
    this.puce.set(puce);
  }

  protected async confirmRemovePuce(): Promise<void> {
    const [puce, enfant] = [this.puce(), this.dossier.enfant()];
    if (!puce || !enfant) return;
    const message = `Voulez-vous dissocier la puce de présence ${puce.name} ${de(prenomNom(enfant))}?`;
    if (!(await this.confirmDialog.agrees(message))) return;
    await this.puces.take(enfant);
    this.puce.set(null);
  }
}
