import { Injectable, inject } from '@angular/core';
import { type Device, currentDevice } from '#bridge/device';
import type { MessageFields } from '#bridge/messages';
import { pdfName } from '#kit/files/names';
import { saveInBrowser } from '#kit/files/save';
import { AlertService } from './alert.ts';
import { HttpService } from './http.ts';
import { LoadingService } from './loading.ts';
import { NetworkManager } from './networkManager.ts';

interface Upload {
  readonly url: string;
  /** Form fields that go with the file. */
  readonly fields?: Readonly<Record<string, string>>;
  /** Hears the percentage that has left. */
  readonly onProgress?: (percentage: number) => void;
}

/** Brings files from the server to the device, where they open, and from the device to the server. */
@Injectable({ providedIn: 'root' })
export class FileService {
  private readonly alert = inject(AlertService);
  private readonly http = inject(HttpService);
  private readonly loading = inject(LoadingService);
  private readonly network = inject(NetworkManager);
  private readonly running = new Map<string, AbortController>();

  /** True once the file is handed on; the user is told of a failure. */
  async downloadFile(download: MessageFields['download-open-file']): Promise<boolean> {
    const { url, fileName = 'document', silent, fileMimeType: type = 'application/pdf' } = download;
    const done = silent ? undefined : this.loading.presentTranslated('DOWNLOADING');
    try {
      const request = {
        url,
        headers: this.network.withProfile(),
        timeout: 60_000,
        responseType: 'blob',
      } as const;
      const { data, headers } = await (download.requestType === 'POST'
        ? this.network.sendOnce<Blob>({ ...request, method: 'POST', data: download.postParams })
        : this.network.checkHttp<Blob>(request));
      // Two files of one name would replace each other among the downloads.
      const name = type === 'application/pdf' ? pdfName(headers, fileName) : fileName;
      await saveAndOpenData(new File([data], name, { type }));
      return true;
    } catch (error) {
      console.error('The download has failed:', error instanceof Error ? error.message : '');
      if (!silent) void this.alert.messageConst('DOWNLOAD_ERROR');
      return false;
    } finally {
      done?.();
    }
  }

  /** True when the server has answered something. */
  async uploadFile(file: File, { url, fields, onProgress }: Upload, signal?: AbortSignal): Promise<boolean> {
    const form = formOf('uploadFile', file, fields);
    return !!(await this.http.postWithProgress(url, form, { onProgress, signal, timeout: 300_000 }));
  }

  /** Sends a file of the device's temporary folder and then deletes it. `cancelUploadFile(id)` ends it early. */
  async uploadFileFromUri(path: string, id: string, { url, fields, onProgress }: Upload): Promise<void> {
    const cancel = new AbortController();
    this.running.set(id, cancel);
    try {
      const folder = await temporaryFolder(currentDevice());
      const file = await (await folder.getFileHandle(nameOf(path))).getFile();
      await this.http.postWithProgress(url, formOf('file', file, fields), {
        onProgress,
        signal: cancel.signal,
      });
      await folder.removeEntry(file.name);
    } finally {
      this.running.delete(id);
    }
  }

  cancelUploadFile(id: string): void {
    this.running.get(id)?.abort();
  }
}

/** Opens a file on a phone, where Android also keeps it for the user if it may; saves it elsewhere. */
async function saveAndOpenData(file: File): Promise<void> {
  const device = currentDevice();
  if (!device?.openFile) return saveInBrowser(file, file.name);
  const isMedia = /^(image|video)/.test(file.type);
  if (isMedia || device.systemVersion >= 29)
    await device
      .share?.(file, isMedia ? 'Tolvanex' : undefined)
      .catch((error: unknown) => console.error(error));
  await device.openFile(file);
}

async function temporaryFolder(device: Device | undefined): Promise<FileSystemDirectoryHandle> {
  if (!device?.files) throw new Error('This device keeps no files.');
  return device.files('temporary');
}

const nameOf = (path: string): string => path.split('/').at(-1)!;

function formOf(name: string, file: File, fields: Readonly<Record<string, string>> = {}): FormData {
  const form = new FormData();
  form.append(name, file, file.name);
  for (const [field, value] of Object.entries(fields)) form.append(field, value);
  return form;
}
