import { Injectable, inject } from '@angular/core';
import { config } from '../common/config.ts';
import type { Recipients } from './contacts/recipients.ts';
import { NetworkManager } from './networkManager.ts';

/** The mailbox on the server. */
@Injectable({ providedIn: 'root' })
export class EmailService {
  private readonly networkManager = inject(NetworkManager);

  /** Everybody to whom an e-mail can go. */
  async getAvailableRecipients(): Promise<Recipients> {
    const url = `${config.getApiUrl}personne/v2/getAllContacts`;
    return (await this.networkManager.http<Recipients>({ url })).data;
  }
}
