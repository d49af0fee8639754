import { DestroyRef, Injectable, inject, signal } from '@angular/core';
import { typePersonne } from '#domain/entities/codes';
import { prenomNom } from '#domain/rules/noms';
import { toggled } from '#kit/values/toggled';
import { Choices } from '../../../common/choices.ts';
import { Common } from '../../../common/common.ts';
import { events } from '../../../common/events.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Enregistrement } from './enregistrement.ts';
import type { Personne } from '../jour/etat.ts';
import { Jour } from '../jour/jour.ts';
import { Selection } from '../jour/selection.ts';

/** Children who spend the rest of the day in another group: one, or several that were chosen on their cards. */
@Injectable()
export class Deplacement {
  private readonly choices = inject(Choices);
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly enregistrement = inject(Enregistrement);
  private readonly jour = inject(Jour);
  private readonly selection = inject(Selection);
  /** Taps choose children, and record nothing. */
  readonly multiSelect = signal(false);
  private readonly selected = signal<ReadonlySet<Personne>>(new Set());

  constructor() {
    inject(DestroyRef).onDestroy(() => this.end());
    this.common.on(events.multiSelectActionClick, () => void this.moveDialog([...this.selected()]));
    this.common.on(events.multiSelectActionCancel, () => this.end());
    this.common.on(events.multiSelectActionAll, () => {
      const all = this.jour.groupes().flatMap(({ personnes }) => personnes);
      this.selected.set(
        new Set(all.filter(({ personne_type_id }) => personne_type_id === typePersonne.enfant)),
      );
    });
  }

  isSelected(personne: Personne): boolean {
    return this.selected().has(personne);
  }

  /** Chooses a child or leaves it out; the first one begins the selection. */
  toggle(personne: Personne): void {
    if (!this.jour.options().presenceDeplacement || personne.personne_type_id !== typePersonne.enfant) return;
    if (!this.multiSelect()) {
      this.multiSelect.set(true);
      const bar = { multiSelectMode: true, multiSelectActionLabel: 'Déplacer' };
      this.common.broadcast(events.multiSelectActionMode, bar);
    }
    this.selected.update((selected) => toggled(selected, personne));
  }

  async moveDialog(enfants: readonly Personne[]): Promise<void> {
    const groupes = this.selection
      .entrees()
      .filter(({ id }) => id !== 'All' && id !== 'AllAlpha')
      .map(({ id, nom }) => ({ id, description: nom }))
      .sort((a, b) => a.description.localeCompare(b.description, 'fr'));
    const groupe = await this.choices.selectItem('Déplacement', groupes);
    this.end();
    if (groupe && enfants.length) await this.move(enfants, groupe);
  }

  private async move(enfants: readonly Personne[], groupe: { id: string | null; description: string }) {
    const service_id = this.jour.currentService()?.id ?? null;
    const lieux = enfants.map((personne) =>
      this.datacontext.presence_histo.createPresenceLieu({ personne, mf_id: groupe.id, service_id }),
    );
    const names = enfants.map(prenomNom).join(', ');
    await this.enregistrement.savePresence(`${names}, « Déplacer » vers ${groupe.description}`, lieux);
  }

  private end(): void {
    if (this.multiSelect()) this.common.broadcast(events.multiSelectActionMode, { multiSelectMode: false });
    this.multiSelect.set(false);
    this.selected.set(new Set());
  }
}
