import { Injectable, inject, untracked } from '@angular/core';
import { painted } from '#kit/timing/painted';
import { config } from '../../../common/config.ts';
import { Database } from '../../../services/database.ts';
import { NetworkManager, type NetworkRequest } from '../../../services/networkManager.ts';
import { quietly } from '../../../services/networkRules.ts';

export type Parametres = Record<string, string | number | null>;

/** What the attendance screen asks the server beside its rows. It goes on without an answer. */
@Injectable({ providedIn: 'root' })
export class Demandes {
  private readonly database = inject(Database);
  private readonly networkManager = inject(NetworkManager);

  /** Nothing without a connection, and after a failure. Only where the user waits, `how` says how long. */
  async ask<T>(
    name: string,
    params?: Parametres,
    how: Partial<NetworkRequest> = quietly,
  ): Promise<T | undefined> {
    // The cards come first.
    await painted();
    if (!untracked(this.database.isOnline)) return undefined;
    try {
      const url = `${config.getApiUrl}presence/${name}`;
      return (await this.networkManager.http<T>({ url, params, ...how })).data;
    } catch (error) {
      console.error(error);
      return undefined;
    }
  }
}
