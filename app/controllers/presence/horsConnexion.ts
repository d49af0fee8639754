import { Injectable, inject, untracked } from '@angular/core';
import { Common } from '../../common/common.ts';
import { config } from '../../common/config.ts';
import { Datacontext } from '../../services/datacontext.ts';
import { Security } from '../../services/security.ts';
import { Avis } from './avis.ts';
import { Nettoyage } from './nettoyage.ts';

const { events } = config;

/** Back online: what was recorded without a connection waits on the device until the user says what becomes of it. */
@Injectable()
export class HorsConnexion {
  private readonly avis = inject(Avis);
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly nettoyage = inject(Nettoyage);
  private readonly security = inject(Security);

  /** After each load of the screen. */
  async start(): Promise<void> {
    const { database } = this.datacontext;
    if (!untracked(database.isOnline) || !(await this.security.hasInternetConnection(true))) return;
    if (await database.hasLocalChanges()) await this.saveOfflineDialog();
    else await this.avis.start();
  }

  private async saveOfflineDialog(): Promise<void> {
    const { HorsConnexionModal } = await import('./modal/horsConnexionModal.ts');
    const choice = await this.common.showUibModal(HorsConnexionModal, undefined);
    if (choice === 'save') await this.saveLocalChanges();
    else if (choice === 'cancel') await this.covered(() => this.cancelLocalChanges());
    else if (choice === 'document') await this.covered(() => this.saveLocalChangesToDocument());
  }

  private async saveLocalChanges(): Promise<void> {
    try {
      await this.datacontext.saveLocalChanges();
    } catch (error) {
      // It was told, and the changes still wait.
      console.error(error);
      return;
    }
    await this.nettoyage.fixDuplicatePresenceHistoAndHoraireBC();
    this.common.broadcast(events.refresh);
  }

  private async cancelLocalChanges(): Promise<void> {
    // In this order: the cache goes back to what the device keeps, which must be nothing by then.
    await this.datacontext.database.cancelLocalChanges();
    await this.datacontext.presence_debuts.cancel();
  }

  /** A copy for the support staff. The changes still wait, so that the question comes again. */
  private async saveLocalChangesToDocument(): Promise<void> {
    const { bureau_coord, personne } = this.datacontext;
    const responsable = await personne.getResponsableConnected();
    const bc_id = responsable?.bc_id ?? bureau_coord.getFirstLocal()?.id;
    if (!responsable || !bc_id) return;
    await this.datacontext.saveLocalChangesToDocument(bc_id, responsable);
    if (await this.datacontext.save()) this.common.broadcast(events.refresh);
  }

  private async covered(work: () => Promise<void>): Promise<void> {
    this.common.broadcast(events.refreshStart);
    try {
      await work();
    } finally {
      this.common.broadcast(events.refreshEnd);
    }
  }
}
