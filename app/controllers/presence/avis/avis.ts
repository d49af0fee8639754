import { Injectable, effect, inject, signal, untracked } from '@angular/core';
import { typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { live } from '#kit/entities/live';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import type { Modal } from '../../../common/modal/modal.ts';
import { Menus } from '../../../layout/menus.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Hophop } from '../../../services/hophop.ts';
import { Security } from '../../../services/security.ts';
import { beep } from '../../../services/sound.ts';
import { Direct } from '../jour/direct.ts';
import { Jour } from '../jour/jour.ts';
import { ReponsesAvis } from './reponsesAvis.ts';
import { Selection } from '../jour/selection.ts';

export type Notice = Entity<'presence_arrivee_depart'>;

const [fresh, cleared] = [1, 3];
/** Kinds that call for an educator: parents' own notices, and "Parent en route". */
const callsFor = (action: number | null): boolean => action !== null && (action < 6 || action === 100);
/** Milliseconds. */
const betweenBeeps = 3000;

/** Parents announce that they bring or fetch a child: what concerns the group on the screen opens in a popover. */
@Injectable()
export class Avis {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly hophop = inject(Hophop);
  private readonly jour = inject(Jour);
  private readonly menus = inject(Menus);
  private readonly reponses = inject(ReponsesAvis);
  private readonly security = inject(Security);
  private readonly selection = inject(Selection);

  /** The bell is there. */
  readonly notificationActive = signal(false);
  readonly hophopActive = signal(false);
  readonly isHophopOffline = signal(false);
  /** Notices open by themselves only when this is over. */
  readonly isSnoozed = signal(false);
  /** The open popover. */
  readonly popover = signal<Modal | null>(null);
  private endOfSnooze?: ReturnType<typeof setTimeout>;
  private lastBeep = Date.now();
  private isStarted = false;

  /** What the user has not read yet. */
  readonly affiches = live(() =>
    this.datacontext.presence_histo.avis
      .getAllLocalSync({ order: 'id' })
      .filter((avis) => this.isShown(avis)),
  );

  /** Every notice of today is read, those of other groups included. */
  readonly allArriveeDepartDone = live(() =>
    this.datacontext.presence_histo.avis.getAllLocalSync().every((avis) => this.isRead(avis)),
  );

  constructor() {
    inject(Direct).onAvis((avis) => {
      if (avis) this.playSoundNotification(avis);
      if (avis && !this.isOfGroup(avis)) return;
      // Read or answered on another device.
      if (!untracked(this.affiches).length) untracked(this.popover)?.close();
      else if (avis && this.isStarted && !untracked(this.isSnoozed)) this.check();
    });
    effect(() => {
      this.selection.currentGroupe();
      this.selection.currentFilterAlpha();
      this.jour.filteredPersonneType();
      this.jour.currentService();
      this.menus.isInFront();
      untracked(() => {
        if (this.isStarted && !this.isSnoozed()) this.check();
      });
    });
  }

  async getAllPresenceArriveeDepart(): Promise<void> {
    await this.datacontext.presence_histo.getAllPresenceArriveeDepart({
      forceRemote: true,
      installationId: this.security.getInstallationId(),
      groupeId: this.datacontext.user_option.getLocal()?.presence_groupe_id ?? 'all',
    });
  }

  /** From now on notices open by themselves: no question is left that they would cover. */
  start(): void {
    this.isStarted = true;
    this.check();
  }

  /** Whether parents can announce themselves, and through the pick-up app too. */
  async load(): Promise<void> {
    const { hophop } = this;
    const [isActive, hasHophop] = await Promise.all([hophop.notificationActive(), hophop.active()]);
    if (isActive) this.notificationActive.set(true);
    this.hophopActive.set(hasHophop);
    this.isHophopOffline.set(hasHophop && !(await hophop.online()));
  }

  /** Opens the popover when there is something to read. */
  check(): void {
    if (this.jour.filteredPersonneType() !== typePersonne.enfant || !this.affiches().length) return;
    this.notificationActive.set(true);
    if (!this.popover()) void this.open();
  }

  /** The bell. */
  async showNotifications(): Promise<void> {
    if (!this.isHophopOffline()) return this.open();
    const message =
      "L'intégration avec HopHop n'est pas active actuellement. Vérifier l'état de l'intégration HopHop via la page des intégrations dans les réglages.";
    await this.confirmDialog.show({ message, okLabel: 'OK' });
  }

  snooze(minutes: number): void {
    clearTimeout(this.endOfSnooze);
    this.isSnoozed.set(minutes > 0);
    this.endOfSnooze = setTimeout(() => this.isSnoozed.set(false), minutes * 60_000);
  }

  private async open(): Promise<void> {
    const { AvisModal } = await import('./avisModal.ts');
    // Whoever works on a page before this one finds it when she is back.
    if (untracked(this.popover) || !untracked(this.menus.isInFront)) return;
    const options = { popover: true, allowResize: true, windowClass: 'presence-avis' };
    const params = { avis: this, jour: this.jour, reponses: this.reponses };
    await this.common.showUibModal(AvisModal, params, options);
    this.popover.set(null);
  }

  private playSoundNotification(avis: Notice): void {
    const isCall = callsFor(avis.presence_arrivee_depart_action_id);
    if (!isCall || avis.presence_arrivee_depart_status_id !== fresh || !this.isShown(avis)) return;
    if (Date.now() - this.lastBeep <= betweenBeeps) return;
    this.lastBeep = Date.now();
    beep();
  }

  private isShown(avis: Notice): boolean {
    return avis.presence_arrivee_depart_status_id !== cleared && !this.isRead(avis) && this.isOfGroup(avis);
  }

  /** The child is in the group on the screen. */
  private isOfGroup({ personne }: Notice): boolean {
    if (!personne || personne.installation_id !== this.security.getInstallationId()) return false;
    const groupe = this.selection.currentGroupe();
    if (groupe === 'AllAlpha') {
      return this.selection.groupes().some(({ personnes }) => personnes.includes(personne));
    }
    return groupe === 'All' || groupe === this.jour.getCurrentPresenceLieu(personne);
  }

  private isRead({ id }: Notice): boolean {
    const { presence_histo } = this.datacontext;
    const userId = this.security.getUserId() ?? '';
    return presence_histo.getAllPresenceArriveeDepartNotificationLocalSync(id!, userId).length > 0;
  }
}
