import { DialogRef } from '@angular/cdk/dialog';
import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { Dots } from '#kit/loading/dots';
import { AlertService } from '../core/alert.ts';
import { AppConfig } from '../core/config.ts';
import {
  ClientOptionService,
  type CodePolicy,
  PersonOptionService,
} from '../core/entities/optionServices.ts';
import { EventBus } from '../core/eventBus.ts';
import { HttpService } from '../core/http.ts';
import { whyFailed } from '../core/refusal.ts';
import { StorageService } from '../core/storage.ts';
import { ModalFrame } from './parts/modalFrame.ts';

/** The user's own account: her codes at sign-in, and its end. */
@Component({
  selector: 'app-my-account',
  imports: [Dots, MatButton, MatSlideToggle, ModalFrame, TranslatePipe],
  templateUrl: './myAccount.html',
  styleUrl: './parts/choices.scss',
})
export class MyAccountComponent {
  private readonly alerts = inject(AlertService);
  private readonly clientOptions = inject(ClientOptionService);
  private readonly config = inject(AppConfig);
  protected readonly dialog = inject(DialogRef);
  private readonly events = inject(EventBus);
  private readonly http = inject(HttpService);
  private readonly personOptions = inject(PersonOptionService);
  private readonly storage = inject(StorageService);

  protected readonly state = signal<'loading' | 'ready' | 'failed'>('loading');
  /** What is asked of the user's group; absent where no codes are offered. */
  protected readonly policy = signal<CodePolicy | undefined>(undefined);
  protected readonly wantsCode = signal(false);
  protected readonly busy = signal(false);

  constructor() {
    void this.loadList();
  }

  protected async loadList(): Promise<void> {
    this.state.set('loading');
    try {
      const [policies, wantsCode] = await Promise.all([
        this.clientOptions.codePolicies(),
        this.personOptions.wantsCode(),
      ]);
      const group = this.storage.is_admin() ? 'admin' : this.storage.is_educator() ? 'educator' : undefined;
      this.policy.set(policies.find((policy) => policy.group === group));
      this.wantsCode.set(wantsCode);
      this.state.set('ready');
    } catch {
      this.state.set('failed');
    }
  }

  protected async ok(): Promise<void> {
    this.busy.set(true);
    const isSaved = await this.personOptions.setWantsCode(this.wantsCode());
    this.busy.set(false);
    if (isSaved) this.dialog.close();
  }

  protected async askResetOtp(): Promise<void> {
    if (!(await this.alerts.messageWithActionOKCancel('OTP', 'OTP_RESET', 'OTP_ALL_DEVICES'))) return;
    const data = { personneId: this.storage.person_id(), all: 1, deviceId: this.storage.deviceId() };
    const outcome = await this.http.post(`${this.config.hostName}api/account/reset_otp`, data).then(
      () => 'OTP_RESETED',
      (failure: unknown) => whyFailed(failure, 'CANNOT_RESET_OTP'),
    );
    await this.alerts.messageConst(outcome);
  }

  protected async deleteAccount(): Promise<void> {
    if (!(await this.alerts.confirmWithWriteDelete('DELETE_ACCOUNT', 'DELETE_ACCOUNT_DETAIL', 'DELETE')))
      return;
    const key = 'DELETE_ACCOUNT_ERROR';
    const fault = await this.http.getOnce(`${this.config.hostName}api/account/delete`).then(
      (isDeleted) => (isDeleted ? '' : key),
      (failure: unknown) => whyFailed(failure, key),
    );
    if (fault) return this.alerts.messageConst(fault);
    this.dialog.close();
    this.events.publish('internal_logout', 'asked');
  }
}
