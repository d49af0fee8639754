import { Injectable, inject } from '@angular/core';
import { NetworkManager, type NetworkRequest } from '../../../services/networkManager.ts';

/** The signed-in user's own account, and the second factor of anybody's. */
@Injectable({ providedIn: 'root' })
export class AccountService {
  private readonly networkManager = inject(NetworkManager);

  /** True once the account is gone, for all applications. */
  deleteAccount(): Promise<boolean> {
    return this.ask('delete');
  }

  /** Whether codes at sign-in are offered to this user. */
  otp(): Promise<boolean> {
    return this.ask('otp');
  }

  /** Forgets the authenticator application of a person, on all her devices. False: it was not done. */
  async resetOtp(personneId: string): Promise<boolean> {
    try {
      await this.ask('reset_otp', { method: 'POST', data: { personneId, all: 1 } });
      return true;
    } catch {
      return false;
    }
  }

  private async ask(path: string, request: Omit<NetworkRequest, 'url'> = {}): Promise<boolean> {
    return !!(await this.networkManager.ask(`account/${path}`, request));
  }
}
