import { Injectable, Injector, inject } from '@angular/core';
import { Router } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { AppConfig } from './config.ts';
import { HttpService } from './http.ts';

/** A page that the user has to accept; its title is a translation key. */
interface Terms {
  readonly id: string;
  readonly title: string;
  readonly url: string;
}

interface Language {
  readonly id: string;
  readonly name: string;
}

/** Toasts, navigation with parameters and look-ups that every page may need. */
@Injectable({ providedIn: 'root' })
export class GlobalService {
  private readonly config = inject(AppConfig);
  private readonly http = inject(HttpService);
  private readonly injector = inject(Injector);
  private readonly router = inject(Router);
  private readonly translate = inject(TranslateService);
  private languages: readonly Language[] = [];
  private showReleaseNotes = true;

  /** A short message at the bottom. */
  async notify(text: string, duration = 3000): Promise<void> {
    const { MatSnackBar } = await import('@angular/material/snack-bar');
    this.injector.get(MatSnackBar).open(text, undefined, { duration });
  }

  /** A short message with one button; true when the user presses it. */
  async offer(
    text: string,
    action: string,
    duration: number,
    verticalPosition: 'top' | 'bottom' = 'top',
  ): Promise<boolean> {
    const { MatSnackBar } = await import('@angular/material/snack-bar');
    const label = String(this.translate.instant(action));
    const toast = this.injector.get(MatSnackBar).open(text, label, { duration, verticalPosition });
    return (await firstValueFrom(toast.afterDismissed())).dismissedByAction;
  }

  notifyWithTranslate(key: string): Promise<void> {
    return this.notify(String(this.translate.instant(key)));
  }

  /** The page finds `params` in the state of the navigation. */
  navigateWithParams(url: string, params?: object, replaceUrl = false): Promise<boolean> {
    return this.router.navigateByUrl(url, { state: { params }, replaceUrl });
  }

  /** What the user has still to accept: nothing, until a server asks for it. */
  async termsConditionsToAccept(_language: string): Promise<readonly Terms[]> {
    return [];
  }

  confirmTermsConditions(terms: readonly Pick<Terms, 'id'>[]): Promise<unknown> {
    const url = `${this.config.hostName}api/TermsConditions/AcceptTermCondition`;
    return this.http.post(url, { terms: terms.map(({ id }) => id) });
  }

  /** Those that the server offers; it is asked until it has named some. */
  async getListAvailableLanguages(): Promise<readonly Language[]> {
    const url = `${this.config.hostName}api/app/GetListAvailableLanguages`;
    if (!this.languages.length) this.languages = (await this.http.get<Language[] | null>(url)) ?? [];
    return this.languages;
  }

  clearLanguages(): void {
    this.languages = [];
  }

  /** True once for each start. */
  canShowReleaseNotes(): boolean {
    const { showReleaseNotes } = this;
    this.showReleaseNotes = false;
    return showReleaseNotes;
  }

  /** The journal entry that a notification names. */
  findLogbookDateAndChild(id: string): Promise<{ person_id: string; creation_date: string }> {
    return this.http.get(`${this.config.hostName}api/Account/SimpleLogbookInfo`, {
      params: { logbook_entry_id: id },
    });
  }

  /** Whose document a notification names. */
  findDocEntryOwner(id: string): Promise<{ person_id: string }> {
    return this.http.get(`${this.config.hostName}api/Account/SimpleDocInfo`, {
      params: { doc_entry_id: id },
    });
  }
}
