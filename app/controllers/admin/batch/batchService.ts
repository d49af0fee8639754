import { Injectable, inject } from '@angular/core';
import { config } from '../../../common/config.ts';
import { NetworkManager } from '../../../services/networkManager.ts';

export interface BatchCommand {
  readonly id: number;
  readonly description: string;
}

/** Treatments that the server runs on the client's data in one go. */
@Injectable({ providedIn: 'root' })
export class BatchService {
  private readonly networkManager = inject(NetworkManager);

  async getAllBatchCommands(): Promise<readonly BatchCommand[]> {
    const url = `${config.getApiUrl}batch/commands`;
    return (await this.networkManager.http<readonly BatchCommand[]>({ url })).data;
  }

  /** Sent once: nobody knows whether one that brings no answer has run. */
  async executeCommand(id: number): Promise<unknown> {
    const url = `${config.getApiUrl}batch/execute`;
    return (await this.networkManager.http({ url, method: 'POST', data: { id }, once: true })).data;
  }
}
