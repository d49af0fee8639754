import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { Common } from '../../common/common.ts';
import { ConfirmDialog } from '../../common/confirmDialog.ts';
import { Navigation } from '../../common/navigation.ts';
import { activate } from '../../layout/activate.ts';
import { PhotoFiche } from '../../layout/fiche/photo.ts';
import { once } from '../../layout/once.ts';
import { Datacontext } from '../../services/datacontext.ts';
import { Security } from '../../services/security.ts';
import { AccountService } from './service/accountService.ts';

/** Who is signed in, how she protects her account, and its end. */
@Component({
  selector: 'app-account',
  template: `
    @if (personne(); as personne) {
      <section aria-label="Identité">
        <app-photo-fiche [personne]="personne" [note]="personne.usager" />
      </section>
    }
    @if (isOtpOffered()) {
      <section>
        <h2>Connexion multi-facteurs</h2>
        <p>Il est possible de protéger votre compte Tolvanex en activant la connexion multi-facteurs.</p>
        <button matButton="outlined" type="button" (click)="openSettings()">Paramètres MFA</button>
      </section>
    }
    <section>
      <h2>Suppression de votre compte Tolvanex</h2>
      <p>
        Votre compte sera supprimé pour toutes vos applications Tolvanex. Il ne sera pas possible de récupérer
        les données. Suite à la suppression, vous serez automatiquement déconnecté.
      </p>
      <button class="danger" matButton="outlined" type="button" (click)="delete()">Supprimer</button>
    </section>
  `,
  styleUrl: './account.scss',
  imports: [MatButton, PhotoFiche],
})
export class Account {
  private readonly accountService = inject(AccountService);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly security = inject(Security);

  protected readonly personne = signal<Entity<'personne'> | null>(null);
  protected readonly isOtpOffered = signal(false);

  constructor() {
    activate({
      title: 'Mon compte',
      autosave: true,
      showOfflineMode: false,
      editMode: true,
      load: () => this.load(),
      back: () => this.navigation.back(),
    });
  }

  protected openSettings(): void {
    void this.common.openShellModal('MyAccountComponent');
  }

  protected readonly delete = once(async () => {
    const message = "Pour confirmer la suppression de votre compte, saisir 'supprimer'.";
    if (!(await this.confirmDialog.promptDeletion({ message }))) return;
    if (await this.accountService.deleteAccount().catch(() => false)) this.security.logout(true);
    else await this.confirmDialog.show("Votre compte n'a pas pu être supprimé.");
  });

  /** What can't be loaded is left out. */
  private async load(): Promise<void> {
    await Promise.allSettled([
      this.loadPersonne(),
      this.accountService.otp().then((offered) => this.isOtpOffered.set(offered)),
    ]);
  }

  private async loadPersonne(): Promise<void> {
    const personne = await this.datacontext.personne.getResponsableConnected();
    this.personne.set(personne);
    if (personne) await this.datacontext.documents.getDocumentsOfPersonne(personne);
  }
}
