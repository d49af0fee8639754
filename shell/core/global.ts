import { Injectable, Injector, inject } from '@angular/core';
import { Router } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';

/** Toasts, navigation with parameters and look-ups that every page may need. */
@Injectable({ providedIn: 'root' })
export class GlobalService {
  private readonly injector = inject(Injector);
  private readonly router = inject(Router);
  private readonly translate = inject(TranslateService);

  /** A short message at the bottom. */
  async notify(text: string, duration = 3000): Promise<void> {
    const { MatSnackBar } = await import('@angular/material/snack-bar');
    this.injector.get(MatSnackBar).open(text, undefined, { duration });
  }

  notifyWithTranslate(key: string): Promise<void> {
    return this.notify(String(this.translate.instant(key)));
  }

  /** The page finds `params` in the state of the navigation. */
  navigateWithParams(url: string, params?: object, replaceUrl = false): Promise<boolean> {
    return this.router.navigateByUrl(url, { state: { params }, replaceUrl });
  }
}
