import { Injectable, inject } from '@angular/core';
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
      return await this.networkManager.ask(`Parametres/${canal}`);
    } catch {
      return null;
    }
  }

  async update(canal: Canal, data: ReglagesCanal): Promise<void> {
    await this.networkManager.ask(`Parametres/${updates[canal]}`, { data });
  }
}
