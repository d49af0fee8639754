import { inject, untracked } from '@angular/core';
import type { Entity } from 'breeze-client';
import { roles } from '#domain/rules/roles';
import { today } from '#kit/timing/house';
import { Common } from '../../common/common.ts';
import { ConfirmDialog } from '../../common/confirmDialog.ts';
import { events } from '../../common/events.ts';
import { Logger } from '../../common/logger.ts';
import { Database } from '../database.ts';
import { EntityManagerFactory } from '../entityManagerFactory.ts';
import type { Saving } from '../saving.ts';
import type { Choice, OfflineParamRepository } from '../repositories/offline_param.ts';
import { Security } from '../security.ts';
import { exportOf, isOfOthers } from '../store/text.ts';
import { Download } from './download.ts';
import { LocalStart } from './start.ts';
import { updatedLocalTableNames } from './tables.ts';
import { Upload } from './upload.ts';

/** Name of the lock (`navigator.locks`) under which any tab makes copies, or ends them. */
const copiesLock = 'tolvanex-copies';

/** Into work without a connection, and back. */
export class LocalWork {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly database = inject(Database);
  private readonly logError = inject(Logger).getLogFn('datacontext', 'error');
  private readonly manager = inject(EntityManagerFactory).manager;
  private readonly security = inject(Security);
  private readonly download = new Download();
  private readonly localStart = new LocalStart();
  readonly upload = new Upload();
  private readonly offlineParam: OfflineParamRepository;
  private readonly saving: Saving;
  private starting?: Promise<void>;
  private leaving?: Promise<boolean>;
  /** Those of a session that has ended are there until the next one has its first screen. */
  private mayHaveCopies = true;

  constructor(saving: Saving, offlineParam: OfflineParamRepository) {
    this.saving = saving;
    this.offlineParam = offlineParam;
  }

  /** Copies the data to the device and switches over. False: the application stays online, and a message says why. */
  goOffline(installations?: readonly number[]): Promise<boolean> {
    this.leaving ??= this.leave(installations).finally(() => (this.leaving = undefined)); // a double tap asks once
    return this.leaving;
  }

  private async leave(installations?: readonly number[]): Promise<boolean> {
    try {
      if (!(await this.sendWaiting()) || !(await this.saving.save())) return false;
      if (this.manager.hasChanges()) throw new Error('Des modifications ne sont pas encore enregistrées.');
      this.mayHaveCopies = true;
      await navigator.locks.request(copiesLock, async () => {
        // A download that is cut off would leave children of one day, or installation, beside arrivals of another.
        await this.database.deleteCopies();
        const begin = await this.copy();
        await this.security.storeAllParams(installations);
        await this.database.toggleOnlineMode(false, begin);
      });
      return true;
    } catch (error) {
      this.common.broadcast(events.refreshEnd);
      this.logError(`Le passage en mode hors-connexion a échoué. ${(error as Error).message}`, error);
      return false;
    }
  }

  /**
   * The server gives what is chosen in lines that all devices share: where a colleague has emptied them meanwhile, the
   * children of this user would be missing, and it begins anew. Gives the time of the copies.
   */
  private async copy(): Promise<number> {
    const choice = this.offlineParam.choice();
    await this.keeps(choice);
    for (let tries = 0; tries < 3; tries++) {
      const begin = Date.now();
      await this.download.run();
      if (await this.keeps(choice)) return begin;
    }
    throw new Error('Une collègue prépare son appareil au même moment. Réessayez dans un instant.');
  }

  /** False: a part was missing, and is chosen again. */
  private async keeps(choice: Choice): Promise<boolean> {
    const only = await this.offlineParam.chooseAgain(choice);
    if (!only.length) return true;
    if (await this.saving.save({ only, noRetryDialog: true })) return false;
    throw new Error("Votre choix n'a pas été enregistré.");
  }

  /** Fills the cache from the device. A start that is asked for during another is that one. */
  start(): Promise<void> {
    this.starting ??= this.load().finally(() => (this.starting = undefined));
    return this.starting;
  }

  /** What was changed since the last save is kept first: nothing of it may get lost on the way. */
  async goOnline(): Promise<boolean> {
    try {
      // Without the server she would have no cards at all.
      if (!(await this.security.hasInternetConnection())) throw new Error('Le serveur ne répond pas.');
      if (this.pending().length) {
        await this.database.saveAllEntityOfTypes(updatedLocalTableNames, this.manager);
      }
      await this.database.toggleOnlineMode(true);
    } catch (error) {
      this.logError(`Le retour en mode connecté a échoué. ${(error as Error).message}`, error);
      return false;
    }
    this.forget();
    return true;
  }

  /**
   * A screen has the server's data: the copies are no longer needed, unless somebody works with them or changes wait to be
   * sent. Nobody goes back to those of a session that has ended.
   */
  async endCopies(isAttendance: boolean): Promise<void> {
    const { database } = this;
    if (!this.mayHaveCopies || !untracked(database.isOfflineEnabled) || !untracked(database.isOnline)) return;
    if (!isAttendance && this.servesAttendance()) return;
    try {
      await navigator.locks.request(copiesLock, async () => {
        // Another tab may have gone to work with them.
        if ((await database.readParams('connection')) === 'offline') return;
        if ((await database.readAll('save')).some(({ problem }) => !problem)) return;
        await database.deleteCopies();
        this.mayHaveCopies = false;
      });
    } catch (error) {
      console.error(error); // the next screen tries again
    }
  }

  /** Its first opening needs a network, or the copies of the day: what other screens have loaded shows no children. */
  private servesAttendance(): boolean {
    const isOfToday = (untracked(this.database.copiedAt) ?? 0) >= today().getTime();
    return isOfToday && this.security.isUserInRoles([roles.presence, roles.presence_employe]);
  }

  /**
   * A download would write over changes that still wait on the device: the user says what becomes of her own. Those of
   * other clients stay there.
   */
  private async sendWaiting(): Promise<boolean> {
    const all = await this.database.readAll('save');
    const others = all.filter(isOfOthers);
    const waiting = all.filter((set) => !isOfOthers(set));
    if (!waiting.length) {
      await this.database.setAside(others);
      return true;
    }
    const canSend = waiting.some(({ problem }) => !problem);
    const answer = await this.confirmDialog.show({
      message:
        "Des modifications faites en mode hors-connexion n'ont pas encore été envoyées. Les effacer les supprime définitivement.",
      okLabel: canSend ? 'Mettre à jour' : 'Envoyer à Tolvanex',
      otherLabel: 'Effacer',
      cancelLabel: 'Annuler',
    });
    if (answer === 'other') await this.database.deleteLocalData(others.map(({ row }) => row.id));
    else if (answer !== 'ok') return false;
    else if (canSend) await this.upload.asBundle();
    else await this.upload.trace(this.security.getUserId());
    return this.sendWaiting();
  }

  /** What the device can keep of the changes. Without a readable copy no type is known, and there are none. */
  private pending(): Entity[] {
    const kept: readonly string[] = updatedLocalTableNames;
    return this.manager.getChanges().filter(({ entityType }) => kept.includes(entityType.shortName));
  }

  private async load(): Promise<void> {
    await this.security.readAllParams();
    await this.localStart.run();
  }

  /** The copies are only a part of the data, and the device keeps the changes: the server's rows take their place. */
  private forget(): void {
    for (const { entityAspect } of this.pending()) entityAspect.rejectChanges();
    // Emptied as a whole: rows that leave one by one are still looked for as children of those that come.
    const rest = exportOf(this.manager, this.manager.getChanges());
    this.manager.clear();
    this.manager.importEntities(rest);
    this.database.clearLoadedFlags();
  }
}
