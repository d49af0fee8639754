import { Injectable, inject } from '@angular/core';
import { type NetworkRequest, NetworkManager } from './networkManager.ts';
import { quietly } from './networkRules.ts';

type Params = NetworkRequest['params'];
type Request = Pick<NetworkRequest, 'params' | 'data' | 'once' | 'timeout' | 'timeBeforelongLoadingMessage'>;

/** For what another house has to answer: it takes its time, which says nothing of the user's connection; asked once. */
export const patiently = { once: true, timeout: 30_000, timeBeforelongLoadingMessage: -1 } as const;

/** Questions by which screens decide what they offer. One without an answer counts as a no, and disturbs nobody. */
@Injectable({ providedIn: 'root' })
export class Questions {
  private readonly networkManager = inject(NetworkManager);

  async isTrue(path: string, params?: Params): Promise<boolean> {
    try {
      return (await this.networkManager.ask(path, { params, ...quietly })) === true;
    } catch {
      return false;
    }
  }

  /** Has the server do something, with its usual tries: a refusal is an error with its words, which the caller tells. */
  async do(path: string, params?: Params): Promise<boolean> {
    return (await this.act(path, { params })) !== false;
  }

  /** The same where the server says itself whether it was done: an empty answer is a no. */
  async isDone(path: string, params?: Params): Promise<boolean> {
    return !!(await this.act(path, { params }));
  }

  /** The same where the server has more to say. With `data` it is a POST. */
  act<T>(path: string, request: Request): Promise<T> {
    return this.networkManager.ask<T>(path, request);
  }

  /** What the server answers, after its usual tries; false without an answer. With `data` it is a POST. */
  async answer<T>(path: string, request: Request = {}): Promise<T | false> {
    try {
      return await this.networkManager.ask<T>(path, request);
    } catch {
      return false;
    }
  }
}
