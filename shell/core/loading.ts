import { Injectable, Injector, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { openDialog } from './dialogs/open.ts';

/** The overlay that keeps the user from acting while something runs. */
@Injectable({ providedIn: 'root' })
export class LoadingService {
  private readonly injector = inject(Injector);
  private readonly open: (() => void)[] = [];

  /** Shows an overlay until the result is called, or `dismiss`. */
  present(message = ''): () => void {
    let ended = false;
    let close = () => {};
    const end = () => {
      ended = true;
      close();
      const place = this.open.indexOf(end);
      if (place >= 0) this.open.splice(place, 1);
    };
    this.open.push(end);
    void import('./dialogs/loadingBox.ts')
      .then(({ LoadingBox }) => openDialog(this.injector, LoadingBox, { data: message }))
      .then((overlay) => {
        close = () => overlay.close();
        if (ended) close();
      });
    return end;
  }

  presentTranslated(key: string): () => void {
    return this.present(String(this.injector.get(TranslateService).instant(key)));
  }

  /** Ends the overlay that was shown last. */
  dismiss(): void {
    this.open.at(-1)?.();
  }
}
