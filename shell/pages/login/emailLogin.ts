import { DIALOG_DATA, DialogRef } from '@angular/cdk/dialog';
import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatFormField, MatLabel, MatSuffix } from '@angular/material/form-field';
import { MatInput } from '@angular/material/input';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { Icon } from '#kit/icons/icon';
import { AlertService } from '../../core/alert.ts';
import { AuthService } from '../../core/auth.ts';
import { ModalService } from '../../core/modal.ts';
import { StorageService } from '../../core/storage.ts';
import { Dots } from '#kit/loading/dots';
import { ModalFrame } from '../parts/modalFrame.ts';
import { refusalOf } from '../../core/refusal.ts';
import { HistoryUsersModalComponent } from './historyUsers.ts';
import type { LoginResult } from './login.ts';
import { OtpComponent } from './otp.ts';
import { PasswordEye } from './passwordEye.ts';

/** What the server asked for at the last attempt: each code is sent once. */
interface Codes {
  readonly otpCode?: string;
  /** A code received by SMS, or "SMS" to have one sent. */
  readonly smsCode?: string;
}

/** Asks for an e-mail address and a password, and for the codes that the server wants on the way. */
@Component({
  selector: 'app-email-login-modal',
  templateUrl: './emailLogin.html',
  styleUrl: './form.scss',
  imports: [
    Dots,
    FormsModule,
    Icon,
    MatButton,
    MatFormField,
    MatIconButton,
    MatInput,
    MatLabel,
    MatSlideToggle,
    MatSuffix,
    ModalFrame,
    PasswordEye,
    TranslatePipe,
  ],
})
export class EmailLoginModalComponent {
  private readonly alerts = inject(AlertService);
  private readonly auth = inject(AuthService);
  private readonly dialog = inject<DialogRef<LoginResult>>(DialogRef);
  private readonly modals = inject(ModalService);
  private readonly storage = inject(StorageService);
  private readonly given = inject<{ username?: string }>(DIALOG_DATA).username;

  protected readonly rememberMe = signal(!this.given && this.storage.rememberMe() === '1');
  protected readonly username = signal(this.given || (this.rememberMe() ? this.storage.last_user() : ''));
  protected readonly password = signal('');
  protected readonly passwordInputType = signal<'password' | 'text'>('password');
  protected readonly busy = signal(false);
  /** The user has closed the dialog, maybe while the server was still thinking. */
  private readonly left = new AbortController();

  protected readonly ready = computed(() => !this.busy() && !!this.username() && !!this.password());

  /** The button may still be drawn as disabled when the key follows the last letter at once. */
  protected enter(event: Event): void {
    event.preventDefault();
    if (this.ready()) void this.login();
  }

  protected async login({ otpCode, smsCode }: Codes = {}): Promise<void> {
    if (this.busy()) return;
    const username = this.username();
    this.busy.set(true);
    await (this.rememberMe() ? this.storage.addUser(username) : this.storage.removeUser(username));
    try {
      await this.auth.login(username, this.password(), otpCode, smsCode, this.left.signal);
      if (this.left.signal.aborted) await this.auth.logout();
      else this.dialog.close({ action: 'login', username });
    } catch (failure) {
      if (this.left.signal.aborted) return;
      this.busy.set(false);
      const codes = await this.codesFor(failure);
      if (codes) await this.login(codes);
    }
  }

  /** Explains a refusal, or asks for the code that the next attempt needs. */
  private async codesFor(failure: unknown): Promise<Codes | undefined> {
    const { error, error_description } = refusalOf(failure);
    if (error === 'otp_error') {
      await this.alerts.messageConst('OTP_ERROR_MESSAGE');
    } else if (error.includes('otp_')) {
      const response = error === 'otp_reset_required' ? error_description : undefined;
      const otpCode = await this.modals.open<string>(OtpComponent, { response });
      if (otpCode) return { otpCode };
    } else {
      const answer = await this.auth.handleLoginError(this.username(), failure);
      if (answer.includes('SMS')) return { smsCode: answer.replace('SMS;', '') };
    }
    return undefined;
  }

  protected rememberMeChange(on: boolean): void {
    this.rememberMe.set(on);
    void this.storage.rememberMe.set(on ? '1' : '0');
  }

  protected openHistoryUsers(): void {
    const loginWithSavedEmail = (name: string) => this.username.set(name);
    void this.modals.open(HistoryUsersModalComponent, { loginWithSavedEmail });
  }

  protected close(action?: 'register' | 'reset'): void {
    this.left.abort();
    this.dialog.close(action && { action, username: this.username() });
  }
}
