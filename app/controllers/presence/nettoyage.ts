import { Injectable, inject, untracked } from '@angular/core';
import { config } from '../../common/config.ts';
import { Datacontext } from '../../services/datacontext.ts';
import { NetworkManager } from '../../services/networkManager.ts';
import { quietly } from '../../services/networkRules.ts';
import type { Personne } from './etat.ts';

/** What the server tidies up after some saves. The screen goes on whether it succeeds or not. */
@Injectable()
export class Nettoyage {
  private readonly datacontext = inject(Datacontext);
  private readonly networkManager = inject(NetworkManager);

  /** After an upload of what was recorded without a connection. */
  fixDuplicatePresenceHistoAndHoraireBC(): Promise<void> {
    return this.ask('fixDuplicatePresenceHistoAndHoraireBC');
  }

  /** After a day code, which another device may have recorded too. */
  fixDuplicatePresenceHistoAndHorairePersonne({ id }: Personne): Promise<void> {
    return this.ask('fixDuplicatePresenceHistoAndHorairePersonne', { personneId: id });
  }

  /** Takes the person's planned days of the period away, those of other devices included. */
  deleteHoraireToday({ id }: Personne, serviceId: number | null): Promise<void> {
    return this.ask('deleteHoraireToday', { personneId: id, serviceId });
  }

  private async ask(name: string, params?: Record<string, string | number | null>): Promise<void> {
    if (!untracked(this.datacontext.database.isOnline)) return;
    const url = `${config.getApiUrl}horaires/${name}`;
    await this.networkManager.http({ url, params, ...quietly }).catch(console.error);
  }
}
