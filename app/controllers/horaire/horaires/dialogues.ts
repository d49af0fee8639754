import { Injectable, inject } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { roles } from '#domain/rules/roles';
import { Common } from '../../../common/common.ts';
import { Navigation } from '../../../common/navigation.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { Planning } from './planning.ts';
import type { Jour, LigneLongTerme, Modele } from './semaine.ts';

type Personne = Entity<'personne'>;

/** What opens over the schedule. Whatever was saved shows at once; what others did meanwhile follows. */
@Injectable()
export class Dialogues {
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly planning = inject(Planning);
  /** Who plans does not always keep files. */
  readonly canGotoEmploye = inject(Security).isUserInRoles([roles.employe]);

  /** The file comes back to the schedule; it opens at her availability, whose months count from 0. */
  gotoEmploye(id: string): void {
    const date = this.planning.debut();
    this.navigation.go(`/employe/${id}/listeRappel/dispo/${date.getFullYear()}/${date.getMonth()}`);
  }

  /** A day of an employee, or without her of the shifts that wait for somebody. */
  async editJour(jour?: Jour, personne?: Personne): Promise<void> {
    const { JourDialog } = await import('../quart/jourDialog.ts');
    const { planning } = this;
    const saved = await this.common.showUibModal(JourDialog, { planning, jour, personne });
    if (!saved) return;
    if (!jour) planning.listeRappelDays.set(true);
    if (saved.lot) {
      const { BatchUpdate } = await import('../lot/batchUpdate.ts');
      const periode = planning.periodeDu(saved.lot.carte.date()!);
      await this.common.showUibModal(BatchUpdate, { ...saved.lot, periode });
    }
    await planning.refresh();
  }

  /** A new shift that waits for somebody. */
  editDepourvu(): Promise<void> {
    return this.editJour();
  }

  /** Schedule models; without any, a new one begins, which nobody holds unless an employee is given. */
  async editModeles(modeles: readonly Modele[] = [], personne?: Personne): Promise<void> {
    const { HoraireModeleDialog } = await import('../modele/horaireModeleDialog.ts');
    const { planning } = this;
    if (await this.common.showUibModal(HoraireModeleDialog, { planning, modeles, personne })) {
      await planning.refresh();
    }
  }

  /** The models that an employee follows in this period. */
  selectHoraireBase(personne: Personne): Promise<void> {
    const own = this.planning.modelesOf(personne.id!);
    return this.editModeles(own, personne);
  }

  /** Gives a long assignment to an employee. */
  async selectHoraire(personne: Personne, modele: Modele): Promise<void> {
    const { SelectHoraireDialog } = await import('../modele/selectHoraireDialog.ts');
    if (!(await this.common.showUibModal(SelectHoraireDialog, { modele, personne }, { popover: true })))
      return;
    this.planning.selectedLongTerme.set(null);
    modele.personne_generate_id = personne.id;
    if (await this.datacontext.saveOrGiveUp([modele])) await this.planning.refresh();
  }

  /** One day of a long assignment can't be changed alone. */
  async split(ligne: LigneLongTerme): Promise<void> {
    const { SelectSplitLtDialog } = await import('../modele/selectSplitLtDialog.ts');
    const choix = await this.common.showUibModal(SelectSplitLtDialog, null, { popover: true });
    if (choix === 'global') await this.editModeles([ligne.horaire_base]);
    else if (choix === 'jours') await this.planning.split(ligne.horaire_base);
  }
}
