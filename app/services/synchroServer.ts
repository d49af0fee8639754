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

  /** A refusal is an error with the server's words. */
  async begin(job: PresenceTransfer | TimesheetTransfer): Promise<void> {
    await this.networkManager.ask(transferOf[job.type].start, { data: transferRequest(job) });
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

  async cancel(type: TransferType): Promise<void> {
    await this.networkManager.ask(transferOf[type].cancel, { data: {} });
  }
}
