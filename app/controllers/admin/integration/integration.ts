import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Common } from '../../../common/common.ts';
import { config } from '../../../common/config.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Logger } from '../../../common/logger.ts';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { once } from '../../../layout/once.ts';
import { EmployeurDService } from '../../../services/employeurDService.ts';
import { orTell } from '../../../services/failure.ts';
import { Hophop, type StatutHophop } from '../../../services/hophop.ts';
import { PerfoStrategique } from '../../../services/perfoStrategique.ts';
import { Place05Service } from '../../../services/place05Service.ts';
import { type Installation, Security } from '../../../services/security.ts';
import { SynchroDataInterne } from '../../../services/synchroDataInterne.ts';
import { SynchroDataService } from '../../../services/synchroDataService.ts';
import { CarteIntegration, Temoin, etatDe } from './carte.ts';
import { HophopDialog } from './hophopDialog.ts';
import { type LienPlace05, Place05Dialog } from './place05Dialog.ts';

/** The outside services that the client may link, one card each. Every answer and every change is the server's. */
@Component({
  selector: 'app-integration',
  templateUrl: './integration.html',
  styleUrl: './integration.scss',
  imports: [CarteIntegration, MatButton, Temoin],
})
export class Integration {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly employeurD = inject(EmployeurDService);
  private readonly hophop = inject(Hophop);
  private readonly navigation = inject(Navigation);
  private readonly perfoStrategique = inject(PerfoStrategique);
  private readonly place05 = inject(Place05Service);
  private readonly security = inject(Security);
  private readonly synchroDataInterne = inject(SynchroDataInterne);
  private readonly synchroData = inject(SynchroDataService);
  private readonly warn = inject(Logger).getLogFn('integration', 'error');

  protected readonly isCPE = this.security.isCPE();
  protected readonly isBC = this.security.isBC();
  protected readonly isSchool = this.security.isSchool();
  protected readonly etatDe = etatDe;

  /** Once true, every card knows how its link stands. */
  protected readonly isReady = signal(false);
  protected readonly installations = signal<readonly Installation[]>([]);
  protected readonly isAppActive = signal(false);
  protected readonly isNorviseActive = signal(false);
  protected readonly isPerfoStrategiqueActive = signal(false);
  protected readonly isPerfoStrategiqueButtonLocked = signal(false);
  protected readonly isAcceoActive = signal(false);
  protected readonly isEmployeurDActive = signal(false);
  protected readonly hophopExpended = signal(false);
  private readonly installationsHopHopStatus = signal<readonly StatutHophop[]>([]);
  protected readonly lienPlace05 = signal<LienPlace05>({ active: false, login: '' });
  protected readonly etatPlace05 = computed(() => {
    const { active, test } = this.lienPlace05();
    return active && !test ? undefined : etatDe(active, test?.valid);
  });

  constructor() {
    activate({
      title: 'Intégrations',
      loadingTitle: 'Chargement des informations',
      load: () => this.load(),
      back: () => this.navigation.back(),
    });
  }

  protected hophopOf(installationId: number) {
    const statut = this.installationsHopHopStatus().findLast(({ id }) => id === installationId);
    return etatDe(!!statut?.active, statut?.online);
  }

  protected readonly appActivate = once(async () => {
    const message =
      'La synchronisation automatique entre Tolvanex et le Journal de bord Tolvanex sera activée.';
    if (!(await this.confirmDialog.agrees(message, 'Activer'))) return;
    if (await this.isDone(this.synchroDataInterne.activate('app'), true)) this.isAppActive.set(true);
  });

  protected readonly appDeactivate = once(async () => {
    const word = await this.confirmDialog.prompt({
      message:
        "Vous êtes sur le point de désactiver la synchronisation de manière définitive. Êtes-vous sûr de vouloir procéder ? Tapez le mot 'Confirmer' pour poursuivre.",
    });
    if (word === undefined) return;
    if (word.trim().toLowerCase() !== 'confirmer') {
      const message = "La désactivation n'a pas été confirmée : elle n'a pas été effectuée.";
      return void (await this.confirmDialog.show({ message, okLabel: 'OK' }));
    }
    if (await this.isDone(this.synchroDataInterne.deactivate('app'), false)) this.isAppActive.set(false);
  });

  protected readonly norviseActivate = once(async () => {
    const message = 'La synchronisation automatique entre Tolvanex et le Norvise sera activée.';
    if (!(await this.confirmDialog.agrees(message, 'Activer'))) return;
    if (await this.isDone(this.synchroDataInterne.activate('norvise'), true)) this.isNorviseActive.set(true);
  });

  protected readonly norviseDeactivate = once(async () => {
    const message =
      "La synchronisation automatique entre Tolvanex et le Norvise sera désactivée. L'application sera toujours disponible.";
    if (!(await this.confirmDialog.agrees(message, 'Désactiver'))) return;
    if (await this.isDone(this.synchroDataInterne.deactivate('norvise'), false))
      this.isNorviseActive.set(false);
  });

  protected readonly perfoStrategiqueActivate = () => this.switchPerfoStrategique(true);
  protected readonly perfoStrategiqueDeactivate = () => this.switchPerfoStrategique(false);

  private async switchPerfoStrategique(active: boolean): Promise<void> {
    const product = this.isBC ? 'BC' : 'ZIV';
    const message = active
      ? `Voulez-vous autoriser PerfoCPE à accéder à vos données Tolvanex ${product} ?`
      : `Voulez-vous désactiver l'accès à vos données de Tolvanex ${product} par PerfoCPE?`;
    this.isPerfoStrategiqueButtonLocked.set(true);
    try {
      if (!(await this.confirmDialog.agrees(message, 'OK'))) return;
      const service = this.perfoStrategique;
      const done = active ? service.activate() : service.deactivate();
      if (await this.isDone(done, active)) this.isPerfoStrategiqueActive.set(active);
    } finally {
      this.isPerfoStrategiqueButtonLocked.set(false);
    }
  }

  protected manageHophop(installation: Installation): void {
    const params = { installation, statuts: this.installationsHopHopStatus };
    const windowClass = 'hophop-integration-dialog';
    void this.common.showUibModal(HophopDialog, params, { popover: true, windowClass });
  }

  protected managePlace05(): void {
    const windowClass = 'place05-integration-dialog';
    void this.common.showUibModal(Place05Dialog, this.lienPlace05, { popover: true, windowClass });
  }

  protected readonly manageEmployeurD = once(async () => {
    const active = await this.common.openShellModal('IntegrationEmployeurdModalComponent');
    // A dialog that could not be opened says nothing of the link.
    this.isEmployeurDActive.set(typeof active === 'boolean' ? active : await this.employeurD.isActive());
  });

  protected openAcceo(): void {
    this.common.openUrl(config.acceoUrl);
  }

  private async load(): Promise<void> {
    const { hophop, place05, synchroDataInterne } = this;
    await Promise.all([
      this.synchroData.isActive().then((active) => this.isAcceoActive.set(active)),
      hophop.activeInstallations().then((statuts) => this.installationsHopHopStatus.set(statuts)),
      this.perfoStrategique.isActive().then((active) => this.isPerfoStrategiqueActive.set(active)),
      Promise.all([place05.isActive(), place05.getLogin()]).then(([active, login]) => {
        this.lienPlace05.set({ active, login: login || '' });
        if (active) void this.testPlace05();
      }),
      this.employeurD.isActive().then((active) => this.isEmployeurDActive.set(active)),
      synchroDataInterne.active('norvise').then((active) => this.isNorviseActive.set(active)),
      synchroDataInterne.active('app').then((active) => this.isAppActive.set(active)),
    ]);
    this.installations.set(this.security.getInstallations());
    this.isReady.set(true);
  }

  /** The other house may take its time: the cards don't wait for it. */
  private async testPlace05(): Promise<void> {
    const test = (await this.place05.isLoginWorking()) || { valid: false, message: '' };
    // Meanwhile the user may have tried another account, or none.
    this.lienPlace05.update((lien) => (lien.test || !lien.active ? lien : { ...lien, test }));
  }

  private isDone(done: Promise<boolean>, active: boolean): Promise<boolean> {
    const what = active ? "L'activation" : 'La désactivation';
    return orTell(this.confirmDialog, `${what} n'a pas été effectuée`, done);
  }
}
