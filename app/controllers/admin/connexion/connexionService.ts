import { Injectable, type WritableSignal, inject, signal } from '@angular/core';
import { writeDateTime } from '#kit/fields/write';
import { NetworkManager, type NetworkRequest } from '../../../services/networkManager.ts';
import { Security } from '../../../services/security.ts';

/** A place from which users of an application sign in. */
export interface IpClient {
  readonly id: number;
  readonly app: string;
  readonly emplacement: string;
  readonly ip: string;
  /** Who signs in from here needs no authorisation of her own. */
  readonly allowed: boolean;
  /** The user is there now. */
  readonly current: boolean;
  readonly last_access: string;
  readonly date_added: string;
}

/** An address at a place. */
export interface IpClientEmail {
  readonly id: number;
  readonly ip_client_id: number;
  readonly email: string;
  readonly last_access: string;
  readonly date_added: string;
  readonly device_count_allowed: number;
  readonly device_count_blocked: number;
}

export interface IpClientEmailDevice {
  readonly id: number;
  readonly device_id: string;
  readonly device_description: string;
  readonly allowed: boolean;
  readonly last_access: string;
  readonly date_added: string;
}

/** A blocked sign-in that awaits a decision. */
interface IpClientEmailDeviceCode {
  /** Key of the blocked device. */
  readonly device_id: number;
  readonly code: string;
  readonly email: string;
  readonly emplacement: string;
}

interface Access {
  readonly allowed: boolean;
  readonly date: string;
  readonly controlled_by: string;
}

export interface Updated {
  /** For the user. */
  readonly message?: string;
}

/** Stands for all applications when advanced security is switched. */
export const everyApplication = 'ALL_ZIV';

const find = <T extends { readonly id: number }>(rows: readonly T[], id: number | string): T | undefined =>
  rows.find((row) => String(row.id) === String(id));

const withState =
  <T extends { readonly id: number }>(ids: readonly number[], allowed: boolean) =>
  (rows: readonly T[]) =>
    rows.map((row) => (ids.includes(row.id) ? { ...row, allowed } : row));

/** Where and on what the client's users sign in, and which of it is authorised. */
@Injectable({ providedIn: 'root' })
export class ConnexionService {
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);

  /** The question that each part of the cache was asked last. */
  private readonly last = new Map<unknown, object>();
  /** The last answer to each question. */
  readonly cachedData = {
    applications: signal<readonly string[]>([]),
    ipClient: signal<readonly IpClient[]>([]),
    ipClientEmail: signal<readonly IpClientEmail[]>([]),
    ipClientEnforced: signal(false),
    ipClientEmailDeviceCode: signal<readonly IpClientEmailDeviceCode[]>([]),
    ipClientEmailDevice: signal<readonly IpClientEmailDevice[]>([]),
    ipClientEmailDeviceAccess: signal<readonly (Access & { readonly description: string })[]>([]),
  };

  getAllApplications = () => this.read('applications', this.cachedData.applications);
  getAllIpClient = () => this.read('ip_client', this.cachedData.ipClient);
  getAllIpClientEmail = () => this.read('ip_client_email', this.cachedData.ipClientEmail);
  getIpClientEnforced = (app: string) =>
    this.read('ip_client_enforced', this.cachedData.ipClientEnforced, { app });
  getAllIpClientEmailDeviceCode = (app: string) =>
    this.read('ip_client_email_device_code', this.cachedData.ipClientEmailDeviceCode, { app });
  getAllIpClientEmailDevice = (email: string, ipClientId: number) =>
    this.read('ip_client_email_device', this.cachedData.ipClientEmailDevice, { email, ipClientId });

  /** What was decided on a device, each with its sentence. */
  async getAllIpClientEmailDeviceAccess(id: number) {
    const url = 'ip_client_email_device_access';
    const accesses = (await this.ask<Access[] | null>(url, { params: { id } })) ?? [];
    const described = accesses.map((access) => {
      const { allowed, date, controlled_by } = access;
      const when = writeDateTime(new Date(date));
      return {
        ...access,
        description: `${allowed ? 'Autorisé' : 'Bloqué'} le ${when} par ${controlled_by}.`,
      };
    });
    this.cachedData.ipClientEmailDeviceAccess.set(described);
    return described;
  }

  /** Switches advanced security of one application, or of every one. */
  updateIpClientEnforced(app: string, enforced: boolean): Promise<unknown> {
    return this.ask('upd_ip_client_enforced', { method: 'POST', data: { enforced, app } });
  }

  /** The cache takes the new state once the server has it. */
  async updateIpClient(ids: readonly number[], allowed: boolean): Promise<Updated> {
    const answer = await this.ask<Updated>('updateClient', { method: 'POST', data: { ids, allowed } });
    this.cachedData.ipClient.update(withState(ids, allowed));
    return answer;
  }

  updateIpClientEmailDevice(ids: readonly number[], allowed: boolean): Promise<Updated> {
    const data = { ids, allowed, current_device_id: this.security.getDeviceId() };
    return this.ask('updateClientEmailDevice', { method: 'POST', data });
  }

  getIpClientInCache(id: number | string): IpClient | undefined {
    return find(this.cachedData.ipClient(), id);
  }

  getIpClientEmailDeviceInCache(id: number | string): IpClientEmailDevice | undefined {
    return find(this.cachedData.ipClientEmailDevice(), id);
  }

  /** A late answer to an earlier question shows nothing: it may be about another application. */
  private async read<T>(
    path: string,
    cache: WritableSignal<T>,
    params?: NetworkRequest['params'],
  ): Promise<T> {
    const question = {};
    this.last.set(cache, question);
    const answer = await this.ask<T>(path, { params });
    if (this.last.get(cache) === question) cache.set(answer);
    return answer;
  }

  private ask<T>(path: string, request: Omit<NetworkRequest, 'url'>): Promise<T> {
    return this.networkManager.ask(`security/${path}`, request);
  }
}
