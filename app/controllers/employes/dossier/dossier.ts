import { Injectable, computed, inject, signal } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { estFini } from '#domain/rules/arriveeDepart';
import { today } from '#kit/timing/house';
import { Common } from '../../../common/common.ts';
import { config } from '../../../common/config.ts';
import { Logger } from '../../../common/logger.ts';
import { routeParams } from '../../../common/navigation.ts';
import { edit } from '../../../layout/edit.ts';
import { Tiroir } from '../../../layout/fiche/tiroir.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { disponibilite, sectionsOf } from './sections.ts';

const nobody = {
  isAdmin: false,
  isBureau: false,
  hasListeRappel: false,
  hasEventEmploye: false,
  /** Keeps everybody's file: what the house says of an employee is not for herself to write. */
  seesAll: false,
  /** The file is hers, or hers to keep. */
  isWhole: false,
};

/** An open file: the employee, and what its user may see and change. Every section works with it. */
@Injectable()
export class DossierEmploye {
  private readonly datacontext = inject(Datacontext);
  private readonly isMobile = inject(Common).isMobile();
  private readonly logger = inject(Logger);
  private readonly security = inject(Security);

  readonly params = routeParams();
  readonly id = this.params['id']!;
  readonly tiroir = new Tiroir('employeAffName', this.params['menu'] === 'dispo' ? disponibilite : 0);
  readonly employe = signal<Entity<'personne'> | null>(null);
  readonly droits = signal(nobody);
  readonly sections = computed(() => sectionsOf(this.droits().hasEventEmploye, this.droits().isWhole));
  /** Nobody signs in by it now. */
  readonly isClosed = signal(false);
  /** Counts the saves that arrived, for what the server computes from them. */
  readonly saves = signal(0);

  readonly activation = edit({
    title: 'Employé',
    showDrawerButton: true,
    addAllToInstallationList: true,
    load: () => this.load(),
    saved: () => {
      this.saves.update((count) => count + 1);
      this.lookWhetherClosed();
    },
    back: () => this.back(),
    drawer: () => this.tiroir.toggle(),
  });

  save(): Promise<boolean> {
    return this.activation.save();
  }

  private async load(): Promise<void> {
    const { id } = this;
    const { dispo, documents, personne, role_personne } = this.datacontext;
    let employe: Entity<'personne'> | null;
    try {
      await role_personne.refreshAll();
      const [found, isAdmin, isBureau, hasListeRappel, hasAll, hasEventEmploye] = await Promise.all([
        personne.base.getById(id, true),
        role_personne.hasAdmin(),
        role_personne.hasBureau(),
        role_personne.hasListeRappel(),
        role_personne.hasAccesEmployes(),
        !this.isMobile && role_personne.hasEventEmploye(),
        dispo.getAllEducatrice(id, true),
        dispo.getAllEducatriceInstallationFromPersonne(id, true),
      ]);
      // Her own file is open to her; of colleagues she knows the names.
      const seesAll = isAdmin || hasAll;
      const isWhole = seesAll || id === this.security.getUserId();
      employe = isWhole || hasListeRappel ? found : null;
      this.droits.set({ isAdmin, isBureau, hasListeRappel, hasEventEmploye, seesAll, isWhole });
      if (!isWhole && this.tiroir.isWide()) this.tiroir.selectMenu(disponibilite);
    } catch (error) {
      const message = `Erreur en recherchant la personne: ${id}; ${(error as Error).message}`;
      this.logger.getLogFn('employe', 'error')(message, error);
      return this.leave();
    }
    if (!employe) {
      this.logger.getLogFn('employe', 'warning')(`Personne introuvable: ${id}`);
      return this.leave();
    }
    config.generateNewRandom();
    this.employe.set(employe);
    this.lookWhetherClosed();
    // The picture comes by itself.
    documents.getDocumentsOfPersonne(employe).catch(console.error);
  }

  private lookWhetherClosed(): void {
    const employe = this.employe();
    this.isClosed.set(!!employe && estFini(employe, today()));
  }

  private back(): void {
    if (!this.tiroir.back()) this.leave(this.params['back']);
  }

  private leave(path = 'employes'): void {
    this.activation.leave(`/${path}`);
  }
}
