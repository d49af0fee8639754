import { Injectable, inject } from '@angular/core';
import { config } from '../../../common/config.ts';
import { NetworkManager } from '../../../services/networkManager.ts';

/** The parents' journal and the communication notebook. */
export type Canal = 'ribambo' | 'norvise';

/** The server's other fields go back with it. */
export interface ReglagesCanal {
  readonly ConfirmationAbsence: boolean;
}

const updates: Readonly<Record<Canal, string>> = { ribambo: 'updateRIBAMBO', norvise: 'updatenorvise' };

/** What other products than SMS do when a child is absent. */
@Injectable({ providedIn: 'root' })
export class CanauxService {
  private readonly networkManager = inject(NetworkManager);

  /** Null when they can't be read: the channel then stays off and closed. */
  async get(canal: Canal): Promise<ReglagesCanal | null> {
    try {
      const url = `${config.getApiUrl}Parametres/${canal}`;
      return (await this.networkManager.http<ReglagesCanal | null>({ url })).data;
    } catch {
      return null;
    }
  }

  async update(canal: Canal, data: ReglagesCanal): Promise<void> {
    const url = `${config.getApiUrl}Parametres/${updates[canal]}`;
    await this.networkManager.http({ url, method: 'POST', data });
  }
}
