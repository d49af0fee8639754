import { inject } from '@angular/core';
import { config } from '../../common/config.ts';
import { Datacontext } from '../datacontext.ts';
import { NetworkManager } from '../networkManager.ts';
import type { AttachedFile, Attachment } from './transfers.ts';

const categoryId = -100;

/** The files of events, or those of e-mails. */
export class AttachedFiles {
  private readonly datacontext = inject(Datacontext);
  private readonly networkManager = inject(NetworkManager);
  private readonly referenceTable: Attachment['referenceTable'];

  constructor(referenceTable: Attachment['referenceTable']) {
    this.referenceTable = referenceTable;
  }

  /** A refusal is an error with the server's words. `onProgress` hears the percentage that has left. */
  readonly addAttachedFile = (
    file: File,
    referenceId: number,
    onProgress?: (percentage: number) => void,
    requestId?: string,
  ): Promise<AttachedFile> => {
    const { referenceTable } = this;
    const attachment = { file, categoryId, referenceId, referenceTable, onProgress, requestId };
    return this.datacontext.documents.uploadAnyFile(attachment);
  };

  /** False: nothing came. */
  readonly getAttachedFile = (fileId: number): Promise<boolean> =>
    this.datacontext.documents.downloadAnyFile(
      `${config.getApiUrl}file/downloadFile?fileId=${fileId}&categoryId=${categoryId}`,
    );

  readonly deleteAttachedFile = (fileId: number): Promise<boolean> => {
    const params = { fileId, categoryId, referenceTable: this.referenceTable };
    return this.networkManager.ask('file/deleteFile', { params });
  };
}
