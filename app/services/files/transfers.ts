import { inject } from '@angular/core';
import { currentDevice } from '#bridge/device';
import type { MessageFields } from '#bridge/messages';
import { pdfName, safeFileName } from '#kit/files/names';
import { saveInBrowser } from '#kit/files/save';
import type { HttpResponse } from '#kit/http/http';
import { upload } from '#kit/http/upload';
import { Common } from '../../common/common.ts';
import { config } from '../../common/config.ts';
import { callParent } from '../../common/parent.ts';
import { NetworkManager, type NetworkRequest } from '../networkManager.ts';
import { Security } from '../security.ts';

/** A file that belongs to an event or to an e-mail. */
export interface AttachedFile {
  readonly id: number;
  readonly fileName: string;
}

export interface Attachment {
  readonly file: File;
  readonly categoryId: number;
  readonly referenceId: number | string;
  readonly referenceTable: 'event' | 'email';
  /** Sent again under the same one, a file is attached once. */
  readonly requestId?: string;
  /** Hears the percentage that has left. */
  readonly onProgress?: (percentage: number) => void;
}

/** Files between the server and the user's device. */
export class Transfers {
  private readonly common = inject(Common);
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);

  /**
   * A PDF of the server, such as a report: a refusal is an error with the server's words. On a phone the shell downloads
   * and opens it, and tells nothing of the outcome.
   */
  readonly openDownloadFile = async (file: MessageFields['download-open-file']): Promise<boolean> => {
    const { url, fileName, requestType = 'GET', postParams } = file;
    if (this.common.isMobile()) {
      callParent({ type: 'download-open-file', ...file, requestType });
      return true;
    }
    const answer = await this.download({ method: requestType, url, data: postParams });
    const pdf = new Blob([answer.data], { type: 'application/pdf' });
    saveInBrowser(pdf, pdfName(answer.headers, fileName));
    return true;
  };

  /** A stored document, such as a signed report. */
  readonly openPdf = (documentId: string): Promise<boolean> =>
    this.openDownloadFile({ url: config.getDocument(documentId, this.security.getModule() ?? '') });

  /** A file of any kind, which the server names; false: nothing came. */
  readonly downloadAnyFile = async (url: string): Promise<boolean> => {
    const answer = await this.download({ url }).catch(() => null);
    const [name, type] = ['x-filename', 'x-filetype'].map((header) => answer?.headers.get(header));
    if (!answer || !name || !type) return false;
    const fileName = `${safeFileName(name)}.${safeFileName(type)}`;
    const device = currentDevice();
    if (!device?.openFile) saveInBrowser(answer.data, fileName);
    else await device.openFile(new File([answer.data], fileName, { type: answer.data.type }));
    return true;
  };

  /** Attaches a file. Sent once; a refusal is an error with the server's words. */
  readonly uploadAnyFile = async (attachment: Attachment): Promise<AttachedFile> => {
    const { file, onProgress, requestId, ...fields } = attachment;
    if (this.security.isAccessTokenAboutToExpired()) await this.security.refreshToken();
    const form = new FormData();
    for (const [name, value] of Object.entries(fields)) form.append(name, String(value));
    form.append('file', file, file.name);
    const headers = this.security.getSecurityHeaders();
    const url = `${config.getApiUrl}file/uploadFile`;
    const answer = await upload({ url, form, headers, requestId, onProgress });
    return (JSON.parse(answer) as { fileData: AttachedFile }).fileData;
  };

  /** The endings of names that the server accepts. */
  readonly getAuthorizedFileExtensionList = (): Promise<readonly string[]> =>
    this.networkManager.ask<readonly string[]>('file/getAuthorizedFileExtensionList').catch(() => []);

  private download(request: NetworkRequest): Promise<HttpResponse<Blob>> {
    return this.networkManager.http<Blob>({ ...request, responseType: 'blob', timeout: 60_000 });
  }
}
