import { Injectable, computed, effect, inject, signal } from '@angular/core';
import { Common } from '../common/common.ts';
import { type AppTitle, events } from '../common/events.ts';
import { callParent } from '../common/parent.ts';
import { type Installation, Security } from '../services/security.ts';
import { Progress } from './progress.ts';

/** Stands for all installations where a screen accepts it. */
const allInstallations: Installation = { id: -1, nom: 'Toutes les installations', ville: '' };

/** The installation in which the user works, as the shell shows and changes it. */
@Injectable({ providedIn: 'root' })
export class Installations {
  private readonly common = inject(Common);
  private readonly progress = inject(Progress);
  private readonly security = inject(Security);
  private readonly title = signal<AppTitle>({ title: '' });
  /** The last real one chosen. */
  private previous?: Installation;

  readonly currentInstallationNom = computed(() =>
    this.title().allInstallation ? allInstallations.nom : this.security.getInstallationNom(),
  );

  constructor() {
    effect(() => callParent({ type: 'update_installation_name', name: this.currentInstallationNom() ?? '' }));
  }

  /** A new screen: where it does not know "all installations", a real one takes over. */
  announce(title: AppTitle): void {
    this.title.set(title);
    if (title.addAllToInstallationList || this.security.getInstallationId() !== allInstallations.id) return;
    const real = this.previous ?? this.security.getInstallations()[0];
    if (real) void this.choose(real);
  }

  /** Lets the user choose, unless the screen shows all installations anyway. */
  async change(): Promise<void> {
    const { allInstallation, addAllToInstallationList } = this.title();
    if (allInstallation) return;
    const { InstallationModal } = await import('./modal/installationModal.ts');
    const installations = [
      ...this.security.getInstallations(),
      ...(addAllToInstallationList ? [allInstallations] : []),
    ];
    const current = this.currentInstallationNom();
    const chosen = await this.common.showUibModal(InstallationModal, { installations, current });
    if (!chosen) return;
    // The name changes at once: nobody must take the old lists for those of the new place.
    await this.progress.during(this.choose(chosen).then(() => this.common.broadcast(events.refresh)));
  }

  private async choose(installation: Installation): Promise<void> {
    const { id, nom, ville } = installation;
    if (id !== allInstallations.id) this.previous = installation;
    await this.security.updateInstallation(id, nom, ville);
  }
}
