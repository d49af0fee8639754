import { type ErrorHandler, Injectable, Injector, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { AlertService } from './alert.ts';
import { AppConfig } from './config.ts';
import { GlobalService } from './global.ts';
import { HttpService } from './http.ts';
import { LogService } from './logService.ts';
import { StorageService } from './storage.ts';

interface Parameters {
  readonly active: boolean;
  readonly silent: boolean;
  readonly maxNbErrors: number;
}

/** Decides which technical errors the user hears of. Every error reaches the console; none leaves the device by itself. */
@Injectable({ providedIn: 'root' })
export class ErrorService implements ErrorHandler {
  private readonly injector = inject(Injector);
  private parameters: Parameters = { active: true, silent: true, maxNbErrors: 10 };
  private nbErrors = 0;
  private lastErrorMessage = '';

  /** Every exception that nobody has caught. */
  handleError(error: unknown): void {
    if (error instanceof Error) this.processError(error.message, error.stack);
    else this.processError(String(error));
  }

  /** Counts an error that differs from the one before it; after too many the user is left alone. */
  processError(message: string, context = '', source = ''): void {
    if (message !== this.lastErrorMessage) {
      this.lastErrorMessage = message;
      this.nbErrors++;
      const { active, silent, maxNbErrors } = this.parameters;
      if (this.nbErrors > maxNbErrors) this.parameters = { ...this.parameters, active: false };
      else if (active && !silent) void this.showError(message, context, source);
    }
    console.error(message, context, source);
  }

  /** Lets the server decide who hears of errors. */
  async getLogErrorParams(): Promise<void> {
    const personid = this.injector.get(StorageService).selected_person_id();
    const url = `${this.injector.get(AppConfig).hostName}api/error/getLogErrorParams`;
    this.parameters = await this.injector.get(HttpService).get<Parameters>(url, { headers: { personid } });
  }

  /** From now on the log keeps what is written to the console. */
  handleConsole(): void {
    const log = this.injector.get(LogService);
    for (const level of ['error', 'log', 'warn'] as const) {
      const write = console[level];
      console[level] = (...parts: unknown[]) => {
        log.add(parts);
        write.apply(console, parts);
      };
    }
  }

  /** How the sending of a report has ended: a translation key, and what it is filed under. */
  async showMessage(key: string, reference = ''): Promise<void> {
    const text = String(this.injector.get(TranslateService).instant(key));
    const outcome = `Le message d'erreur ${reference ? 'a été envoyé' : "n'a pas pu être envoyé"}.`;
    const message = (text === key ? outcome : text) + (reference && ` Ref. #${reference}`);
    if (this.parameters.silent) console.log(message);
    else await this.injector.get(AlertService).messageConst(message);
  }

  private async showError(...error: string[]): Promise<void> {
    const text = String(this.injector.get(TranslateService).instant('TECHNICAL_LABEL'));
    if (await this.injector.get(GlobalService).offer(text, 'SEND', 15_000, 'bottom')) this.sendError(error);
  }

  /** The user sees what she sends: a letter to our support, in her own mail program. */
  private sendError(error: readonly string[]): void {
    const { supportEmail } = this.injector.get(AppConfig).environment;
    const subject = String(this.injector.get(TranslateService).instant('TECHNICAL_LABEL'));
    const body = error.filter(Boolean).join('\n\n').slice(0, 1500);
    location.href = `mailto:${supportEmail}?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(body)}`;
  }
}
