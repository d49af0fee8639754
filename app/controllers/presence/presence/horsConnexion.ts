import { DestroyRef, Injectable, inject, signal, untracked } from '@angular/core';
import { Common } from '../../../common/common.ts';
import { events } from '../../../common/events.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { Suites } from '../../../services/unsent/suites.ts';
import { Avis } from '../avis/avis.ts';
import { nettoyage } from '../saisie/nettoyage.ts';

/** Back online: what was recorded without a connection waits on the device until the user says what becomes of it. */
@Injectable()
export class HorsConnexion {
  private readonly avis = inject(Avis);
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly suites = inject(Suites);
  private readonly owner = inject(DestroyRef);
  private readonly security = inject(Security);

  private running?: Promise<void>;
  /** Its user has just read what the server refuses: the question comes again when the screen opens anew. */
  private isAnswered = false;
  /** Whose attendance still waits: on the cards they are as the server knows them. */
  readonly personnes = signal('');

  /** After each load of the screen; the question that is still open is not asked twice. */
  start(): Promise<void> {
    return (this.running ??= this.run().finally(() => (this.running = undefined)));
  }

  askAgain(): Promise<void> {
    this.isAnswered = false;
    return this.start();
  }

  private async run(): Promise<void> {
    const { database } = this.datacontext;
    if (!untracked(database.isOnline)) return;
    const isConnected = await this.security.hasInternetConnection(true);
    if (isConnected) void this.datacontext.endCopies(true);
    const hasLocalChanges = isConnected && (await database.hasLocalChanges());
    // The user may have left the screen meanwhile: nothing of it may cover the next one.
    if (this.owner.destroyed) return;
    if (hasLocalChanges && !this.isAnswered && (await this.saveOfflineDialog())) return;
    this.personnes.set(hasLocalChanges ? await this.datacontext.personsOfLocalChanges() : '');
    this.avis.start();
    if (isConnected) await this.avis.load();
  }

  /** True: the screen loads again. */
  private async saveOfflineDialog(): Promise<boolean> {
    const { HorsConnexionModal } = await import('../../../services/modal/horsConnexionModal.ts');
    const personnes = await this.datacontext.personsOfLocalChanges();
    const params = { title: 'Mode Hors-connexion', bouton: 'Connexion', canWait: true, personnes };
    const choice = await this.common.showUibModal(HorsConnexionModal, params);
    if (choice === 'save') return this.saveLocalChanges();
    if (choice === 'document') return this.covered(() => this.saveLocalChangesToDocument());
    if (choice === 'cancel') await this.covered(() => this.cancelLocalChanges());
    return false;
  }

  private async saveLocalChanges(): Promise<boolean> {
    try {
      await this.datacontext.saveLocalChanges();
    } catch (error) {
      // It was told, and the changes still wait.
      console.error(error);
      return false;
    }
    this.isAnswered = await this.datacontext.database.hasLocalChanges();
    await this.suites.ask(nettoyage.fixDuplicatePresenceHistoAndHoraireBC());
    this.common.broadcast(events.refresh);
    return true;
  }

  private async cancelLocalChanges(): Promise<void> {
    // In this order: the cache goes back to what the device keeps, which must be nothing by then.
    await this.datacontext.database.cancelLocalChanges();
    await this.datacontext.presence_debuts.cancel();
  }

  /** A copy for the support staff. The changes still wait, so that the question comes again. */
  private async saveLocalChangesToDocument(): Promise<boolean> {
    const { bureau_coord, personne } = this.datacontext;
    const responsable = await personne.getResponsableConnected();
    const bc_id = responsable?.bc_id ?? bureau_coord.getFirstLocal()?.id;
    if (!responsable || !bc_id) return false;
    await this.datacontext.saveLocalChangesToDocument(bc_id, responsable);
    const saved = await this.datacontext.save();
    if (saved) this.common.broadcast(events.refresh);
    return saved;
  }

  private async covered<T>(work: () => Promise<T>): Promise<T> {
    this.common.broadcast(events.refreshStart);
    try {
      return await work();
    } finally {
      this.common.broadcast(events.refreshEnd);
    }
  }
}
