import { DIALOG_DATA, DialogRef } from '@angular/cdk/dialog';
import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatFormField, MatLabel, MatSuffix } from '@angular/material/form-field';
import { MatInput } from '@angular/material/input';
import { TranslatePipe } from '@ngx-translate/core';
import { isEmail, isLongEnough, isVaried } from '#domain/rules/registration';
import { HttpFailure } from '#kit/http/http';
import { AlertService } from '../../core/alert.ts';
import { AuthService } from '../../core/auth.ts';
import { Dots } from '#kit/loading/dots';
import { ModalFrame } from '../parts/modalFrame.ts';
import { Policies } from '../parts/policies.ts';
import { messageOf, refusalOf } from '../../core/refusal.ts';
import { FieldRules } from './fieldRules.ts';
import type { LoginResult } from './login.ts';
import { PasswordEye } from './passwordEye.ts';

/** Creates an account, and leads back to the sign-in with its address. */
@Component({
  selector: 'app-register-modal',
  templateUrl: './register.html',
  styleUrl: './form.scss',
  imports: [
    Dots,
    FieldRules,
    FormsModule,
    MatButton,
    MatCheckbox,
    MatFormField,
    MatInput,
    MatLabel,
    MatSuffix,
    ModalFrame,
    PasswordEye,
    Policies,
    TranslatePipe,
  ],
})
export class RegisterModalComponent {
  private readonly alerts = inject(AlertService);
  private readonly auth = inject(AuthService);
  private readonly dialog = inject<DialogRef<LoginResult>>(DialogRef);

  protected readonly username = signal(inject<{ username?: string }>(DIALOG_DATA).username ?? '');
  protected readonly password = signal('');
  protected readonly confirmation = signal('');
  protected readonly privacyAndTerms = signal(false);
  protected readonly passwordInputType = signal<'password' | 'text'>('password');
  protected readonly busy = signal(false);
  /** The user has closed the dialog, maybe while the server was still thinking. */
  private readonly left = new AbortController();
  /** The address was changed or left: from then on its fault shows. */
  protected readonly touched = signal(false);

  protected readonly addressFault = computed(() => {
    if (!this.username()) return 'EMAIL_REQUIRED';
    return isEmail(this.username()) ? '' : 'INVALID_EMAIL';
  });
  protected readonly passwordRules = computed(() => [
    { key: 'PASS_8_CHAR', met: isLongEnough(this.password()) },
    { key: 'PASS_LOWER_UPPER_NUMBER_SPECIAL', met: isVaried(this.password()) },
  ]);
  protected readonly confirmationRules = computed(() => [
    {
      key: 'PASS_CONFIRMATION_EQUAL',
      met: this.confirmation() !== '' && this.confirmation() === this.password(),
    },
  ]);
  protected readonly valid = computed(
    () =>
      !this.addressFault() &&
      [...this.passwordRules(), ...this.confirmationRules()].every(({ met }) => met) &&
      this.privacyAndTerms(),
  );

  protected async register(): Promise<void> {
    if (this.busy()) return;
    const [username, password] = [this.username(), this.password()];
    this.busy.set(true);
    try {
      await this.auth.createAccount(username, password, this.confirmation(), false);
    } catch (failure) {
      this.busy.set(false);
      if (!this.left.signal.aborted) this.explain(failure);
      return;
    }
    if (this.left.signal.aborted) return;
    try {
      await this.auth.login(username, password, undefined, undefined, this.left.signal);
    } catch (failure) {
      this.busy.set(false);
      if (this.left.signal.aborted) return;
      await this.auth.handleLoginError(username, failure);
      if (refusalOf(failure).error !== 'email_not_confirmed') return;
    }
    if (this.left.signal.aborted) await this.auth.logout();
    else this.dialog.close({ action: 'login', username });
  }

  protected close(): void {
    this.left.abort();
    this.dialog.close();
  }

  /** The account was not created: the server's reasons, or a general one. */
  private explain(failure: unknown): void {
    const answer = failure instanceof HttpFailure ? (failure.data as { ModelState?: object } | null) : null;
    const reasons = Object.values(answer?.ModelState ?? {}).flat();
    const otherwise = answer ? 'CREATE_ACCOUNT_ERROR_DETAIL' : messageOf(failure);
    void this.alerts.messageConst(reasons.join('\n') || otherwise, 'CREATE_ACCOUNT_ERROR');
  }
}
