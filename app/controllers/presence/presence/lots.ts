import { CdkMenu, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { Component, computed, inject } from '@angular/core';
import { typePersonne } from '#domain/entities/codes';
import { Icon } from '#kit/icons/icon';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Enregistrement } from '../saisie/enregistrement.ts';
import type { Etat, Personne } from '../jour/etat.ts';
import { Jour } from '../jour/jour.ts';
import { Pointages } from '../saisie/pointages.ts';
import { Selection } from '../jour/selection.ts';

/** Who is away or has gone home already does not arrive, nor who comes to another period of the day only. */
const canArrive = ({ attente, visible, isRemplacement, isPresenceConfirmer }: Etat) =>
  attente && (visible || isRemplacement || isPresenceConfirmer);

/** Arrivals or departures of all the children shown, at once. */
@Component({
  selector: 'app-lots',
  templateUrl: './lots.html',
  styleUrl: './barre.scss',
  imports: [CdkMenu, CdkMenuItem, CdkMenuTrigger, Icon],
})
export class Lots {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly enregistrement = inject(Enregistrement);
  private readonly jour = inject(Jour);
  private readonly pointages = inject(Pointages);
  private readonly selection = inject(Selection);

  protected readonly roles = computed(() => {
    const { hasArriveEnLot, hasDepartEnLot } = this.jour.droits();
    const isHere =
      this.jour.allowEdit() &&
      this.jour.filteredPersonneType() === typePersonne.enfant &&
      this.selection.currentGroupe() !== null;
    return { arrivee: isHere && hasArriveEnLot, depart: isHere && hasDepartEnLot };
  });

  protected async confirmAllArrive(): Promise<void> {
    if (!(await this.confirm('sont arrivés'))) return;
    const arrivees = this.enfants()
      .filter((personne) => canArrive(this.jour.etat(personne)))
      .map((personne) => this.pointages.noterArriver(personne));
    if (arrivees.length) return this.save('Arrivée en lot', arrivees);
    await this.confirmDialog.show('Aucun enfant attendu : touchez ceux qui arrivent.');
  }

  protected async confirmAllQuit(): Promise<void> {
    // Its users know the question with this ending.
    if (!(await this.confirm('ont quittés'))) return;
    const departs = this.enfants()
      .filter((personne) => this.jour.etat(personne).present)
      .map((personne) => this.pointages.noterDepart(personne));
    await this.save('Départ en lot', departs);
  }

  private confirm(quoi: string): Promise<boolean> {
    const periode = this.jour.currentService()?.description;
    const groupe = this.selection.currentGroupe();
    const isGroupe = groupe !== 'All' && groupe !== 'AllAlpha';
    const qui = isGroupe
      ? `tous les enfants du groupe ${this.selection.filteredGroupName()}`
      : 'tous les enfants';
    const phrase = periode ? `Pour la période ${periode}, ${qui}` : `T${qui.slice(1)}`;
    return this.confirmDialog.agrees(`${phrase} ${quoi} ?`);
  }

  private enfants(): Personne[] {
    return this.selection
      .groupes()
      .flatMap(({ personnes }) => personnes)
      .filter(({ personne_type_id }) => personne_type_id === typePersonne.enfant);
  }

  private async save(quoi: string, rows: readonly object[]): Promise<void> {
    const enfants = rows.length > 1 ? 'enfants' : 'enfant';
    if (rows.length) await this.enregistrement.savePresence(`${quoi} (${rows.length} ${enfants})`, rows);
  }
}
