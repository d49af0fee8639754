import { Injectable, inject } from '@angular/core';
import { NetworkManager } from '../../../services/networkManager.ts';

export interface BatchCommand {
  readonly id: number;
  readonly description: string;
}

/** Treatments that the server runs on the client's data in one go. */
@Injectable({ providedIn: 'root' })
export class BatchService {
  private readonly networkManager = inject(NetworkManager);

  getAllBatchCommands(): Promise<readonly BatchCommand[]> {
    return this.networkManager.ask('batch/commands');
  }

  /** Sent once: nobody knows whether one that brings no answer has run. */
  executeCommand(id: number): Promise<unknown> {
    return this.networkManager.ask('batch/execute', { data: { id }, once: true });
  }
}
