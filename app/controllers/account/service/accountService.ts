import { Injectable, inject } from '@angular/core';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Progress } from '../../../layout/progress.ts';
import { NetworkManager, type NetworkRequest } from '../../../services/networkManager.ts';

/** The signed-in user's own account, and the second factor of anybody's. */
@Injectable({ providedIn: 'root' })
export class AccountService {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly networkManager = inject(NetworkManager);
  private readonly progress = inject(Progress);

  /** True once the account is gone, for all applications. */
  deleteAccount(): Promise<boolean> {
    return this.ask('delete');
  }

  /** Whether codes at sign-in are offered to this user. */
  otp(): Promise<boolean> {
    return this.ask('otp');
  }

  /**
   * Forgets the authenticator application of a person, on all her devices. False: it was not done; a text says what was
   * done in its place.
   */
  async resetOtp(personneId: string): Promise<boolean | string> {
    const request = { method: 'POST', data: { personneId, all: 1 } } as const;
    try {
      const answer = await this.networkManager.ask<boolean | string>('account/reset_otp', request);
      return answer || true;
    } catch {
      return false;
    }
  }

  /** Asks before, and tells how it went. `before`: what must be saved first; false when it could not be. */
  async confirmResetOtp(personneId: string, before?: () => Promise<boolean>): Promise<void> {
    const question = "Réinitialiser la connexion multi-facteurs sur tous les appareils de l'utilisateur.";
    const buttons = { okLabel: 'Réinitialiser', cancelLabel: 'Annuler' };
    if ((await this.confirmDialog.show({ message: question, ...buttons })) !== 'ok') return;
    if (before && !(await before())) return;
    const result = await this.progress.during(this.resetOtp(personneId));
    const done = 'La connexion multi-facteurs a été réinitialisée avec succès.';
    const failed =
      "Une erreur est survenue. La connexion multi-facteurs n'a pas été réinitialisée correctement.";
    await this.confirmDialog.show(typeof result === 'string' ? result : result ? done : failed);
  }

  private async ask(path: string, request: Omit<NetworkRequest, 'url'> = {}): Promise<boolean> {
    return !!(await this.networkManager.ask(`account/${path}`, request));
  }
}
