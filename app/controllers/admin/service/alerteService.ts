import { Injectable, inject } from '@angular/core';
import { config } from '../../../common/config.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
import { quietly } from '../../../services/networkRules.ts';

export interface Alerte {
  readonly description: string;
  readonly detail: readonly AlerteDetail[];
}

export interface AlerteDetail {
  readonly destinataire: string;
  readonly titre: string;
  readonly echeance: string | null;
  /** Markup that people wrote. */
  readonly message: string;
}

/** The client's alerts. */
@Injectable({ providedIn: 'root' })
export class AlerteService {
  private readonly networkManager = inject(NetworkManager);

  /** What waits now. The dashboard does without rather than cover the screen. */
  async getHome(): Promise<readonly Alerte[]> {
    const url = `${config.getApiUrl}accueil/alertes`;
    const request = { ...quietly, url, timeout: 120000 };
    const { data } = await this.networkManager.http<readonly Alerte[] | null>(request);
    return data ?? [];
  }
}
