import { Component, computed, inject } from '@angular/core';
import { etat } from '#domain/entities/codes';
import { Icon } from '#kit/icons/icon';
import { ConfirmDialog, type Question } from '../../../common/confirmDialog.ts';
import { once } from '../../../layout/once.ts';
import { Progress } from '../../../layout/progress.ts';
import { Accounts } from '../../../services/accounts.ts';
import { AccountService } from '../../account/service/accountService.ts';
import { compteDe } from '../utilisateurs/etatCompte.ts';
import { DossierUtilisateur } from './dossier.ts';

/** What an administrator does with the accounts of a person. */
@Component({
  selector: 'app-acces-utilisateur',
  templateUrl: './acces.html',
  styleUrl: './acces.scss',
  imports: [Icon],
})
export class Acces {
  private readonly accounts = inject(Accounts);
  private readonly accountService = inject(AccountService);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly progress = inject(Progress);
  protected readonly dossier = inject(DossierUtilisateur);

  protected readonly adresses = computed(() => {
    const { usager, email_work } = this.dossier.personne()!;
    return [...new Set([usager, email_work])]
      .filter((adresse) => !!adresse)
      .map((adresse) => ({
        adresse: adresse!,
        isOwn: adresse === usager,
        isActive: !!compteDe(this.dossier.comptes(), adresse)?.active,
      }));
  });

  protected readonly register = once(async (adresse: string) => {
    const isDone = await this.run(
      {
        message:
          "Un courriel d'activation de compte sera envoyé à l'utilisateur. Il pourra cliquer sur le lien contenu dans le courriel pour activer son compte et choisir un mot de passe.",
      },
      () => this.accounts.registerAuto(adresse),
      "Le courriel d'activation a été envoyé avec succès.",
      "Une erreur est survenue. Le courriel d'activation n'a pas été envoyé.",
    );
    if (!isDone || compteDe(this.dossier.comptes(), adresse)) return;
    this.dossier.comptes.update((comptes) => [...comptes, { email: adresse, active: false }]);
  });

  protected readonly resetPassword = once((adresse: string) =>
    this.run(
      {
        message:
          "Un courriel de réinitialisation de mot de passe sera envoyé à l'utilisateur. Il pourra cliquer sur le lien contenu dans le courriel pour saisir un nouveau mot de passe.",
      },
      () => this.accounts.sendResetPassword(adresse),
      'Le courriel de réinitialisation du mot de passe a été envoyé.',
      "Une erreur est survenue. Le courriel de réinitialisation du mot de passe n'a pas été envoyé.",
    ),
  );

  protected readonly resetOtp = once(() =>
    this.accountService.confirmResetOtp(this.dossier.id, () => this.saveFirst()),
  );

  protected readonly delete = once(async () => {
    const message =
      "L'utilisateur sera supprimé. Cette action ne pourra être annulée. Saisir 'supprimer' pour confirmer la suppression.";
    const isConfirmed = await this.confirmDialog.promptDeletion({ message }, { exact: true });
    if (!isConfirmed) return;
    const personne = this.dossier.personne()!;
    const { cancel, hasChanges, save } = this.dossier.activation;
    const { statut } = personne;
    const hadChanges = hasChanges();
    personne.statut = etat.supprime;
    let isDone = false;
    try {
      isDone = await save();
    } finally {
      // She stays, with what else was changed.
      if (!isDone && hadChanges) personne.statut = statut;
      else if (!isDone) await cancel();
    }
    if (isDone) this.dossier.leave();
  });

  /** Asks, does it, and tells how it went. */
  private async run(
    question: Question,
    action: () => Promise<boolean>,
    done: string,
    failed: string,
  ): Promise<boolean> {
    const answer = await this.confirmDialog.show({ okLabel: 'OK', cancelLabel: 'Annuler', ...question });
    if (answer !== 'ok') return false;
    if (!(await this.saveFirst())) return false;
    const isDone = await this.progress.during(action());
    await this.confirmDialog.show(isDone ? done : failed);
    return isDone;
  }

  /** The server knows only the addresses that were saved. */
  private async saveFirst(): Promise<boolean> {
    const { hasChanges, save } = this.dossier.activation;
    return !hasChanges() || save();
  }
}
