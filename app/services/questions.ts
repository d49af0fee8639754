import { Injectable, inject } from '@angular/core';
import { config } from '../common/config.ts';
import { type NetworkRequest, NetworkManager } from './networkManager.ts';
import { quietly } from './networkRules.ts';

type Params = NetworkRequest['params'];

/** Questions by which screens decide what they offer. One without an answer counts as a no, and disturbs nobody. */
@Injectable({ providedIn: 'root' })
export class Questions {
  private readonly networkManager = inject(NetworkManager);

  async isTrue(path: string, params?: Params): Promise<boolean> {
    try {
      const url = config.getApiUrl + path;
      return (await this.networkManager.http({ url, params, ...quietly })).data === true;
    } catch {
      return false;
    }
  }

  /** Has the server do something, with its usual tries; false when it was not done, which the caller tells. */
  async do(path: string, params?: Params): Promise<boolean> {
    try {
      return (await this.networkManager.http({ url: config.getApiUrl + path, params })).data !== false;
    } catch {
      return false;
    }
  }
}
