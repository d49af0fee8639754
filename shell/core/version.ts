/*
 * Asks the server whether the running version is current and, if it is not, shows the server's
 * message in a dialog. The stored connection state is looked at first, so nothing is sent while
 * the work is offline. The answer then decides the dialog: a plain message, a page reload in a
 * browser, or a link to the phone's store.
 */
import { Injectable, inject } from '@angular/core';
import { AlertService } from './alert.ts';
import { AppConfig } from './config.ts';
import { HttpService } from './http.ts';
import { ios, mobile } from './platform.ts';
import { StorageService } from './storage.ts';

/** What the server says of the version that runs. */
interface Version {
  readonly courante: boolean;
  /** The newer version must be installed. */
  readonly bloquer?: boolean;
  readonly isThereANewVersion?: boolean;
  readonly message?: string;
  readonly url_ios?: string;
  readonly url_android?: string;
}

@Injectable({ providedIn: 'root' })
export class VersionService {
  private readonly alert = inject(AlertService);
  private readonly config = inject(AppConfig);
  private readonly http = inject(HttpService);
  private readonly storage = inject(StorageService);

  /** Tells the user of a newer version. False when the server could not be asked. */
  async checkForNewVersion(): Promise<boolean> {
    if (!(await this.storage.isOnline())) return false;
    try {
      const version = await this.getVersion();
      if (!version.courante) await this.showNewVersionDialog(version);
      return true;
    } catch {
      // Also reached when the dialog fails, not only the request.
      return false;
    }
  }

  private async getVersion(): Promise<Version> {
    // Only the first two parts of the version are sent: v3.12.5 goes out as v3.12, so a change in
    // the third part alone makes no difference here.
    const params = {
      product: this.config.isSchoolMode ? 'ribambo-ECOLE' : 'ribambo-PE',
      version: this.config.version.split('.').slice(0, 2).join('.'),
      localeId: /en/i.test(this.storage.locale_id()) ? 'en-CA' : 'fr-CA',
      isMobile: mobile() ? '1' : '0',
    };
    const url = `${this.config.hostName}api/Version/getVersion`;
    // A null answer counts as current, so no dialog opens.
    return (await this.http.get<Version | null>(url, { params })) ?? { courante: true };
  }

  private async showNewVersionDialog(version: Version): Promise<void> {
    const { message, isThereANewVersion, bloquer } = version;
    const question = { title: 'WARNING', message };
    if (!isThereANewVersion) return void (await this.alert.messageWithAction(question));
    if (!mobile()) {
      if (await this.alert.messageWithAction({ ...question, ok: 'REFRESH' })) location.reload();
      return;
    }
    const store = ios() ? version.url_ios : version.url_android;
    // With `bloquer` set, no cancel text is passed for carrying on with the old version.
    await this.alert.messageWithAction({
      ...question,
      ok: ios() ? 'OPEN_APP_STORE' : 'OPEN_PLAY_STORE',
      cancel: bloquer ? undefined : 'CONTINUE',
      onOk: () => void open(store, '_blank'),
    });
  }
}
