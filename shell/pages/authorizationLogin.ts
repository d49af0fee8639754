import { DIALOG_DATA, DialogRef } from '@angular/cdk/dialog';
import { Component, DestroyRef, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import type { PushData } from '#bridge/device';
import { writeDateTime } from '#kit/fields/write';
import { AlertService } from '../core/alert.ts';
import { AppConfig } from '../core/config.ts';
import { HttpService } from '../core/http.ts';
import { ModalFrame } from './parts/modalFrame.ts';

interface Attempt {
  readonly allowed?: boolean | null;
  readonly date: string;
  readonly device?: string;
  readonly emplacement?: string;
}

const pollInterval = 10_000;

/** Somebody wants to sign in from a device that nobody has allowed yet: the user decides on her phone. */
@Component({
  selector: 'app-authorization-login',
  imports: [MatButton, ModalFrame, TranslatePipe],
  template: `
    <app-modal-frame [heading]="'SIGN_IN' | translate" (closed)="dialog.close()">
      <p>{{ message }}</p>
      @let tried = attempt();
      <dl>
        <dt>{{ 'DATE' | translate }}</dt>
        <dd>{{ textOf(tried.date) }}</dd>
        @if (tried.emplacement) {
          <dt>{{ 'LOCATION' | translate }}</dt>
          <dd>{{ tried.emplacement }}</dd>
        }
        @if (tried.device) {
          <dt>{{ 'DEVICE' | translate }}</dt>
          <dd>{{ tried.device }}</dd>
        }
      </dl>
      <p>{{ 'CONNECTION_BLOCKED' | translate }}</p>
      <button matButton="filled" type="button" [disabled]="busy()" (click)="authorize(true)">
        {{ 'AUTHORIZE' | translate }}
      </button>
      <button matButton="outlined" type="button" [disabled]="busy()" (click)="authorize(false)">
        {{ 'KEEP_BLOCK' | translate }}
      </button>
    </app-modal-frame>
  `,
  styles: `
    dl {
      display: grid;
      grid-template-columns: auto 1fr;
      gap: 0.25rem 1rem;
    }
    dt {
      font-weight: 600;
    }
    dd {
      margin: 0;
      overflow-wrap: anywhere;
    }
    button {
      width: 100%;
      height: 3rem;
      margin-top: 0.75rem;
    }
  `,
})
export class AuthorizationLoginComponent {
  private readonly alerts = inject(AlertService);
  private readonly config = inject(AppConfig);
  protected readonly dialog = inject(DialogRef);
  private readonly http = inject(HttpService);
  private readonly data = inject<{ data: PushData }>(DIALOG_DATA).data;

  protected readonly message = messageOf(this.data);
  private readonly id = Number(this.data['id']);
  private readonly code = String(this.data['code']);
  protected readonly attempt = signal<Attempt>({ date: new Date().toISOString() });
  protected readonly busy = signal(false);

  constructor() {
    void this.refreshInfo();
    const timer = setInterval(() => void this.refreshInfo(), pollInterval);
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
  }

  /** Somebody else may have answered meanwhile: the server then no longer waits for anybody. */
  private async refreshInfo(): Promise<void> {
    const query = new URLSearchParams({ id: String(this.id), code: this.code });
    const url = `${this.config.hostName}api/security/authorizedClientEmailDevice?${query}`;
    try {
      const [attempt] = await this.http.getOnce<Attempt[]>(url);
      if (!attempt || attempt.allowed) this.dialog.close();
      else this.attempt.set(attempt);
    } catch {
      // The next poll asks again.
    }
  }

  protected async authorize(allowed: boolean): Promise<void> {
    if (this.busy()) return;
    this.busy.set(true);
    const url = `${this.config.hostName}api/security/authorizeClientEmailDevice`;
    const data = { id: this.id, code: this.code, allowed };
    const answer = await this.http.post<{ error?: string } | null>(url, data).catch(() => ({ error: '' }));
    this.busy.set(false);
    if (answer?.error === undefined) this.dialog.close();
    else await this.alerts.messageConst(answer.error || 'DECISION_ERROR');
  }

  protected textOf(date: string): string {
    return writeDateTime(new Date(date));
  }
}

/** Each push service puts the text elsewhere. */
function messageOf(data: PushData): string {
  const { aps, gcm, body, message } = data as {
    aps?: { alert?: { body?: string } };
    gcm?: { body?: string };
    body?: string;
    message?: string;
  };
  return aps?.alert?.body ?? gcm?.body ?? body ?? message ?? '';
}
