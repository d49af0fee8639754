import { Injectable, inject } from '@angular/core';
import type { HttpRequest } from '#kit/http/http';
import { type Upload, upload } from '#kit/http/upload';
import { readFailure } from '#kit/requests/failures';
import { EventBus } from './eventBus.ts';
import { NetworkManager, type NetworkRequest } from './networkManager.ts';

/** Requests of the shell's screens, with the key of the profile. Addresses are full: `config.hostName` and a path. */
@Injectable({ providedIn: 'root' })
export class HttpService {
  private readonly events = inject(EventBus);
  private readonly network = inject(NetworkManager);

  /** Tried again until it succeeds or makes no sense. */
  async get<T>(url: string, options: Omit<NetworkRequest, 'url' | 'method'> = {}): Promise<T> {
    return (await this.network.checkHttp<T>({ ...options, url, headers: this.network.withProfile(options) }))
      .data;
  }

  /** For what a screen can do without: tried once, and a failure does not disturb the user. */
  async getOnce<T>(url: string): Promise<T> {
    return (await this.network.sendOnce<T>({ url, headers: this.network.withProfile() })).data;
  }

  /** Sent once. */
  async post<T>(url: string, data: unknown, options: Omit<HttpRequest, 'url' | 'data'> = {}): Promise<T> {
    const request = { method: 'POST', ...options, url, data, headers: this.network.withProfile(options) };
    return (await this.network.sendOnce<T>(request)).data;
  }

  /** Tells the whole shell that a request was refused, or has failed otherwise. */
  onSubscribeError(error: unknown): void {
    this.events.publish(readFailure(error).status === 401 ? 'security_issues' : 'technical_issues');
  }

  /** Sent once, as `post`; gives the text of the answer. */
  postWithProgress(url: string, form: FormData, options: Omit<Upload, 'url' | 'form'> = {}): Promise<string> {
    return upload({
      ...options,
      url,
      form,
      headers: { ...this.network.bearer(url), ...this.network.withProfile(options) },
    });
  }
}
