import { inject } from '@angular/core';
import type { NavigationError } from '@angular/router';
import { missingFile } from '#kit/page/missingFile';
import { wait } from '#kit/timing/wait';
import { AlertService } from './alert.ts';
import { LoadingService } from './loading.ts';
import { whyMissing } from './whyMissing.ts';

/**
 * A page that stayed open while a new version was installed asks for files that are gone: loading its address anew brings
 * the new ones. To one that has only just started a file got lost on the way: it waits for the server. What is still
 * missing then must not send it round in circles.
 */
export async function loadAnew({ url, error }: NavigationError): Promise<void> {
  if (performance.now() < 60_000) {
    if (!missingFile.test(String(error))) return;
    const alert = inject(AlertService);
    const done = inject(LoadingService).presentTranslated('NETWORK_RETRYING');
    do await wait(3000);
    while ((await whyMissing()) === 'NETWORK_UNREACHABLE');
    const isLoadedAnew = document.referrer.startsWith(document.baseURI);
    if (isLoadedAnew) {
      done();
      await alert.messageConst('PAGE_NOT_LOADED', undefined, 'REFRESH');
    }
  }
  location.assign(new URL(url.slice(1), document.baseURI));
}
