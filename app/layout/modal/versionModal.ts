import { Component, computed, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Common } from '../../common/common.ts';
import { config } from '../../common/config.ts';
import { Modal } from '../../common/modal/modal.ts';

/** What the server says of the running version. */
export interface Version {
  readonly courante: boolean;
  readonly message: string;
  readonly isThereANewVersion: boolean;
  readonly newVersion?: string;
  /** The user may not go on with the running version. */
  readonly bloquer: boolean;
  readonly url_ios?: string;
  readonly url_android?: string;
}

@Component({
  selector: 'app-version-modal',
  templateUrl: './versionModal.html',
  styleUrl: '../../common/modal/box.scss',
  imports: [MatButton],
})
export class VersionModal {
  private readonly common = inject(Common);
  readonly modal = inject<Modal<Version, void>>(Modal);
  protected readonly version = config.version;
  /** Only the installed application comes from a store. The shell may say later on which device it runs. */
  protected readonly store = computed(() => {
    if (!this.common.isMobile()) return null;
    const { url_ios, url_android } = this.modal.params;
    if (this.common.isIOS()) return { label: 'APPLE STORE', url: url_ios };
    return this.common.isAndroid() ? { label: 'PLAY STORE', url: url_android } : null;
  });

  protected openStore(url: string | undefined): void {
    if (url) this.common.openUrl(url);
    this.modal.close();
  }

  protected reload(): void {
    // The shell around this frame has the version too.
    window.parent.location.reload();
  }
}
