import { computed, inject, signal } from '@angular/core';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Logger } from '../../../common/logger.ts';
import { orTell } from '../../../services/failure.ts';
import { Hophop } from '../../../services/hophop.ts';
import { Place05Service } from '../../../services/place05Service.ts';
import { Security } from '../../../services/security.ts';
import { type Destination, SynchroDataInterne } from '../../../services/synchroDataInterne.ts';

const inactif =
  "L'intégration avec HopHop n'est pas active actuellement. Vérifier l'état de l'intégration HopHop via la page des intégrations dans les réglages.";

/** What the list of children offers of other systems. Each entry shows once its system has answered. */
export class Integrations {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly hophop = inject(Hophop);
  private readonly place05 = inject(Place05Service);
  private readonly security = inject(Security);
  private readonly synchroDataInterne = inject(SynchroDataInterne);
  private readonly warn = inject(Logger).getLogFn('enfants', 'error');
  private readonly log = inject(Logger).getLogFn('enfants', 'success');

  readonly isPlace05Active = signal(false);
  readonly hophopCanManage = signal(false);
  /** Undefined until it has been asked. */
  readonly hophopOnline = signal<boolean | undefined>(undefined);
  readonly hophopLoading = signal(false);
  private readonly exports = signal({ all: false, norvise: false, app: false });
  readonly destinations = computed((): readonly Destination[] => {
    const { all, norvise, app } = this.exports();
    return all ? [...(norvise ? ['norvise' as const] : []), ...(app ? ['app' as const] : [])] : [];
  });

  /** Nobody waits for these answers. */
  load(): void {
    void this.loadHophop();
    void this.loadExports();
  }

  async loadPlace05(): Promise<void> {
    this.isPlace05Active.set(await this.place05.isActive());
  }

  private async loadHophop(): Promise<void> {
    const canManage = await this.hophop.canManage();
    this.hophopCanManage.set(canManage);
    if (canManage) this.hophopOnline.set(await this.hophop.online());
  }

  private async loadExports(): Promise<void> {
    const [all, norvise, app] = await Promise.all(
      (['all', 'norvise', 'app'] as const).map((type) => this.synchroDataInterne.active(type)),
    );
    this.exports.set({ all: !!all, norvise: !!norvise, app: !!app });
  }

  async exportation(type: Destination): Promise<void> {
    const message =
      "L'exportation des enfants est automatique lorsque des changements sont détectés. Il n'est donc normalement pas nécessaire de les exporter. Par contre, si certaines informations ne s'exportent pas automatiquement, il est possible de forcer l'exportation.";
    if (await this.confirmDialog.agrees(message, "Forcer l'exportation"))
      await this.tell(this.synchroDataInterne.force(type, 'children'), 'Exportation');
  }

  askSynchroHophop(): Promise<void> {
    return this.withHophop(
      'Les informations des parents utilisant HopHop et de leurs enfants seront synchronisées. Un délai de quelques minutes sera nécessaire. Vous pourrez fermer cette page.',
      'Synchroniser',
      'Synchronisation',
      () => this.hophop.synchro(),
    );
  }

  inviteAllParentToHophop(): Promise<void> {
    return this.withHophop(
      "Un courriel d'invitation sera envoyé à tous les parents de l'installation n'utilisant pas HopHop avec Tolvanex actuellement.",
      'Envoyer',
      'Invitation',
      () => this.hophop.inviteAll(this.security.getInstallationId()),
    );
  }

  private async withHophop(
    message: string,
    okLabel: string,
    what: string,
    work: () => Promise<boolean>,
  ): Promise<void> {
    if (!this.hophopOnline()) return void (await this.confirmDialog.show(inactif));
    if (this.hophopLoading()) return;
    if (!(await this.confirmDialog.agrees(message, okLabel))) return;
    this.hophopLoading.set(true);
    await this.tell(work(), what);
    this.hophopLoading.set(false);
  }

  /** Something was asked of another house: the user must know whether it left. */
  private async tell(done: Promise<boolean>, what: string): Promise<void> {
    if (await orTell(this.confirmDialog, `${what} non effectuée`, done)) this.log(`${what} demandée`);
  }
}
