import { Injectable, inject } from '@angular/core';
import { Common } from '../../../common/common.ts';
import { config } from '../../../common/config.ts';
import { NetworkManager } from '../../../services/networkManager.ts';

/** A report that the server draws, or one whose address is known. */
export type ShownReport = { readonly title: string } & (
  | { readonly report: string; readonly params?: object; readonly url?: undefined }
  | { readonly url: string; readonly report?: undefined }
);

/** Reports drawn by the server. */
@Injectable({ providedIn: 'root' })
export class ReportService {
  private readonly common = inject(Common);
  private readonly networkManager = inject(NetworkManager);

  /** Has a report drawn and gives its address; an empty text when that failed. */
  print(report: string, params: object = {}): Promise<string> {
    const url = `${config.getApiUrl}print/${encodeURIComponent(report)}`;
    return this.networkManager
      .http<string>({ method: 'POST', url, data: params, timeout: config.defaultTimeout })
      .then(
        ({ data }) => data ?? '',
        () => '',
      );
  }

  /** Shows a report over the whole page, until the user goes back. */
  async open(report: ShownReport): Promise<void> {
    const { ReportModal } = await import('../reportModal.ts');
    await this.common.showUibModal(ReportModal, report, { forceFullscreen: true });
  }

  /** The report itself, for a page that shows it. */
  async render(report: string, parameters: object): Promise<Blob> {
    const answer = await this.networkManager.http<Blob>({
      method: 'POST',
      url: config.rapport.serviceUrl,
      data: { report, parameters },
      responseType: 'blob',
      timeout: config.defaultTimeout,
    });
    return answer.data;
  }
}
