import { Injectable, inject } from '@angular/core';
import { NetworkManager } from './networkManager.ts';
import { quietly } from './networkRules.ts';
import {
  type PresenceTransfer,
  type TimesheetTransfer,
  type TransferType,
  transferOf,
  transferRequest,
} from './synchroJobs.ts';

/** The server's side of the transfers to the accounting software. */
@Injectable({ providedIn: 'root' })
export class SynchroServer {
  private readonly networkManager = inject(NetworkManager);

  /** False when nothing has begun. */
  async begin(job: PresenceTransfer | TimesheetTransfer): Promise<boolean> {
    return !!(await this.post(transferOf[job.type].start, transferRequest(job)));
  }

  /** How many rows are still on their way; undefined when the server doesn't say. */
  async count(type: TransferType): Promise<number | undefined> {
    try {
      const count = await this.networkManager.ask(transferOf[type].count, quietly);
      return typeof count === 'number' ? count : undefined;
    } catch {
      return undefined;
    }
  }

  /** False when the server could not be told. */
  async cancel(type: TransferType): Promise<boolean> {
    return (await this.post(transferOf[type].cancel)) !== false;
  }

  private async post(path: string, data: object = {}): Promise<unknown> {
    try {
      return await this.networkManager.ask(path, { data });
    } catch {
      return false;
    }
  }
}
