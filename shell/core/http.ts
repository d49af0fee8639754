import { Injectable, inject } from '@angular/core';
import { type HttpRequest, type HttpResponse, send } from '../../kit/http/http.ts';
import { AppConfig } from './config.ts';
import { StorageService } from './storage.ts';

type Options = Omit<HttpRequest, 'method' | 'url' | 'data'>;

/** Requests of the shell's screens, with the session's headers. Addresses are full: `config.hostName` and a path. */
@Injectable({ providedIn: 'root' })
export class HttpService {
  private readonly storage = inject(StorageService);
  private readonly hosts: readonly string[];

  constructor() {
    const { apiUrl, apiUrlForUpload } = inject(AppConfig).environment;
    this.hosts = [apiUrl, apiUrlForUpload].map(originOf);
  }

  async get<T>(url: string, options: Options = {}): Promise<T> {
    return (await this.send<T>({ ...options, url })).data;
  }

  /** Sent once. */
  async post<T>(url: string, data: unknown, options: Options = {}): Promise<T> {
    return (await this.send<T>({ ...options, method: 'POST', url, data })).data;
  }

  private send<T>(request: HttpRequest): Promise<HttpResponse<T>> {
    return send<T>({ ...request, headers: { ...this.sessionHeaders(request.url), ...request.headers } });
  }

  /** The token goes to our own servers only. */
  private sessionHeaders(url: string): Record<string, string> {
    if (!this.hosts.includes(originOf(url))) return {};
    const token = this.storage.token();
    return { ...(token && { Authorization: `Bearer ${token}` }), privateKey: this.storage.private_key() };
  }
}

const originOf = (url: string): string => new URL(url, location.href).origin;
