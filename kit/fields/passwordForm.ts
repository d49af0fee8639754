import { Component, booleanAttribute, computed, input, output, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Icon } from '../icons/icon.ts';

/** What a password must be like. Only unaccented letters count. */
const passwordRules = [
  { key: 'passwordlength', text: 'Au moins 8 caractères.', test: /^.{8,}$/s },
  { key: 'validateMinChar', text: 'Au moins une lettre minuscule.', test: /[a-z]/ },
  { key: 'validateMaxChar', text: 'Au moins une lettre majuscule.', test: /[A-Z]/ },
  { key: 'validateNumberChar', text: 'Au moins un chiffre.', test: /\d/ },
  { key: 'validateSpecialChar', text: 'Au moins un caractère spécial (ex. * $ ! #).', test: /[!@#$%^&*]/ },
] as const;

interface NewPassword {
  readonly current: string;
  readonly password: string;
}

/** A new password, typed twice. */
@Component({
  selector: 'app-password-form',
  imports: [Icon, MatButton],
  templateUrl: './passwordForm.html',
  styleUrl: './passwordForm.scss',
})
export class PasswordForm {
  readonly askCurrent = input(false, { transform: booleanAttribute });
  readonly confirmText = input('OK');
  readonly cancelText = input('Annuler');
  readonly confirmed = output<NewPassword>();
  readonly cancelled = output();

  protected readonly current = signal<string | null>(null);
  protected readonly password = signal('');
  protected readonly again = signal('');
  protected readonly isReadable = signal(false);

  protected readonly rules = computed(() =>
    passwordRules.map(({ text, test }) => ({ text, met: test.test(this.password()) })),
  );
  protected readonly isSame = computed(() => !!this.again() && this.again() === this.password());
  protected readonly isValid = computed(
    () => this.rules().every(({ met }) => met) && this.isSame() && (!this.askCurrent() || !!this.current()),
  );

  protected confirm(): void {
    if (this.isValid()) this.confirmed.emit({ current: this.current() ?? '', password: this.password() });
  }
}
