import { Injectable, inject } from '@angular/core';
import { config } from '../common/config.ts';
import { Logger } from '../common/logger.ts';
import { NetworkManager } from './networkManager.ts';
import { reasonOf } from './networkRules.ts';

/** An account of the application. */
export interface UserAccount {
  readonly email: string;
  readonly active: boolean;
}

/** What administrators do with the accounts of their people. */
@Injectable({ providedIn: 'root' })
export class Accounts {
  private readonly logger = inject(Logger);
  private readonly networkManager = inject(NetworkManager);

  /** All accounts of the client, or those of one person. */
  async getUsers(id?: string): Promise<UserAccount[]> {
    const url = `${config.getApiUrl}Account/Users`;
    const { data } = await this.networkManager.http<UserAccount[]>({ url, params: { id } }, true);
    return data;
  }

  /** Sends a link to choose a new password. */
  sendResetPassword(userName: string): Promise<boolean> {
    // This endpoint takes the name encoded twice.
    return this.act('Account/SendResetPassword', encodeURIComponent(userName), {
      done: 'Un courriel de réinitialisation de mot de passe a été envoyé.',
      failed: "L'envoi du courriel de réinitialisation de mot de passe a échoué.",
    });
  }

  /** Creates an account and sends its activation link. */
  registerAuto(userName: string): Promise<boolean> {
    return this.act('Account/RegisterAuto', userName, {
      done: "La création de l'usager a réussi et un courriel lui a été envoyé.",
      failed: "La création de l'usager a échoué.",
    });
  }

  /** Activates an account without its owner. */
  confirmAuto(userName: string): Promise<boolean> {
    return this.act('Account/ConfirmAuto', userName);
  }

  private async act(
    path: string,
    userName: string,
    notices?: { done: string; failed: string },
  ): Promise<boolean> {
    try {
      const { status } = await this.networkManager.http({
        url: config.getApiUrl + path,
        params: { userName },
      });
      if (notices) this.logger.getLogFn('accounts', 'success')(notices.done);
      return status === 200;
    } catch (error) {
      const why = [notices?.failed, reasonOf(error)].filter(Boolean).join(' ');
      if (notices) this.logger.getLogFn('accounts', 'warning')(why);
      return false;
    }
  }
}
