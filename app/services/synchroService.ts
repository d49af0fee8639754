import { Injectable, inject } from '@angular/core';
import { Choices } from '../common/choices.ts';
import { Common } from '../common/common.ts';
import { config } from '../common/config.ts';
import { ConfirmDialog } from '../common/confirmDialog.ts';
import { Datacontext } from './datacontext.ts';
import { Questions } from './questions.ts';
import { Security } from './security.ts';
import {
  type SynchroJob,
  type TransferType,
  companionView,
  isTransfer,
  onlyWithCompanion,
} from './synchroJobs.ts';
import { SynchroServer } from './synchroServer.ts';

/** What goes between the client's data and the systems outside: accounting software, doors. */
@Injectable({ providedIn: 'root' })
export class SynchroService {
  private readonly choices = inject(Choices);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly questions = inject(Questions);
  private readonly security = inject(Security);
  private readonly server = inject(SynchroServer);

  /** The client's people come from its accounting software: here they are only read. */
  isSynchro(): Promise<boolean> {
    return this.questions.isTrue('synchro/isSynchro');
  }

  /** Doors speak to the companion program, which brings their log when it is asked; else the server has it already. */
  hasDoorCompanion(): Promise<boolean> {
    return this.questions.isTrue('synchro/doorkavelo');
  }

  canExportEmployeFT(): Promise<boolean> {
    return this.questions.isTrue('synchro/canExportEmployeFT');
  }

  canExportChildPresence(): Promise<boolean> {
    return this.questions.isTrue('synchro/canExportChildPresence');
  }

  /** The server has rows on their way; whoever shows them follows it with `open({ type, isTransfering: true })`. */
  async transfertInProgress(type: TransferType): Promise<boolean> {
    if (await this.questions.isTrue('synchro/synchrokavelo')) return false;
    return !!(await this.server.count(type));
  }

  /**
   * Does a job: in the companion program where the client has one, else on the server, under a dialog that shows how far
   * it is. Ends when that dialog closes; then the screen loads its rows again.
   */
  async open(job: SynchroJob): Promise<void> {
    const isOfDoors = job.type === 'Door' || job.type === 'DoorLog';
    if (await (isOfDoors ? this.hasDoorCompanion() : this.questions.isTrue('synchro/synchrokavelo')))
      return this.openCompanion(job);
    if (job.type === 'DoorLog') return void (await this.confirmDialog.show('Fonction non définie'));
    const { SynchroModal } = await import('./modal/synchroModal.ts');
    await this.common.showUibModal(SynchroModal, job, { box: true });
  }

  private async openCompanion(job: SynchroJob): Promise<void> {
    if (!config.isBureau) return void (await this.confirmDialog.show(onlyWithCompanion(job)));
    if (isTransfer(job) && !('isTransfering' in job)) await this.server.begin(job);
    await this.security.callDesktopIntegration(companionView(job));
  }

  /** Has the user choose a door, and sends it the permissions. */
  async doorMenu(): Promise<void> {
    const installations = new Map(this.security.getInstallations().map(({ id, nom }) => [id, nom]));
    const doors = (await this.datacontext.tableau.getAllByType(2)).map(
      ({ id, description, installation_id }) => {
        const installation = installations.get(installation_id!);
        return { id: id!, description: [installation, description].filter(Boolean).join(' - ') };
      },
    );
    if (!doors.length) return void (await this.confirmDialog.show('Aucune porte à synchroniser'));
    const door = await this.choices.selectItem('Porte', doors);
    if (door) await this.open({ type: 'Door', id: door.id });
  }
}
