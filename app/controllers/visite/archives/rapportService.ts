import { Injectable, inject } from '@angular/core';
import { config } from '../../../common/config.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { NetworkManager } from '../../../services/networkManager.ts';

export interface ArchivedReport {
  readonly documentId: string | null;
  readonly dateReport: string | null;
  readonly completedBy: string;
  readonly reportName: string;
}

/** Reports that only the server keeps. */
@Injectable({ providedIn: 'root' })
export class RapportService {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly networkManager = inject(NetworkManager);

  /** `year`: the one in which the financial year begins. After a failure, which is told, there are none. */
  async getArchivedReports(
    installationId: string,
    mfId: string,
    isInspection: boolean,
    year: number,
    reportId: number,
  ): Promise<readonly ArchivedReport[]> {
    try {
      const url = `${config.getApiUrl}inspection/getArchivedReports`;
      const params = { installationId, mfId, isInspection, year, reportId };
      return (await this.networkManager.http<readonly ArchivedReport[]>({ url, params })).data;
    } catch (error) {
      await this.confirmDialog.show((error as Error).message);
      return [];
    }
  }
}
