import { DIALOG_DATA, DialogRef } from '@angular/cdk/dialog';
import { Component, inject, resource, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatFormField, MatLabel } from '@angular/material/form-field';
import { MatInput } from '@angular/material/input';
import { TranslatePipe } from '@ngx-translate/core';
import { AppConfig } from '../../core/config.ts';
import { GlobalService } from '../../core/global.ts';
import { openBrowser } from '../parts/browser.ts';
import { ModalFrame } from '../parts/modalFrame.ts';

interface Params {
  /** To enrol an authenticator: its secret key, ";" and the address for the QR code. */
  readonly response?: string;
  /** The code comes by SMS. */
  readonly sms?: boolean;
}

/** Asks for a one-time code, after the enrolment of an authenticator when the server wants one. Closes with the code. */
@Component({
  selector: 'app-otp',
  templateUrl: './otp.html',
  styleUrls: ['./form.scss', './otp.scss'],
  imports: [FormsModule, MatButton, MatFormField, MatInput, MatLabel, ModalFrame, TranslatePipe],
})
export class OtpComponent {
  private readonly global = inject(GlobalService);
  private readonly links = inject(AppConfig).environment.links;
  private readonly params = inject<Params | null>(DIALOG_DATA) ?? {};
  protected readonly dialog = inject<DialogRef<string>>(DialogRef);

  protected readonly sms = this.params.sms === true;
  protected readonly enrolment = enrolmentOf(this.params.response);
  protected readonly showQR = signal(true);
  protected readonly otpCode = signal('');
  protected readonly picture = resource({
    loader: async () => {
      if (!this.enrolment) return undefined;
      const { default: qrcode } = await import('qrcode');
      return qrcode.toDataURL(this.enrolment.url, { width: 256, errorCorrectionLevel: 'M', margin: 1 });
    },
  });

  protected async copy(key: string): Promise<void> {
    await navigator.clipboard.writeText(key);
    void this.global.notifyWithTranslate('OTP_CODE_COPIED_TO_CLIPBOARD');
  }

  protected learnMore(): void {
    openBrowser(this.links.otpHelp);
  }
}

/** The key in blocks of five, and the address; nothing when the text holds no key. */
function enrolmentOf(response = ''): { key: string; url: string } | undefined {
  const [key, url] = response.split(';');
  return key && url !== undefined ? { key: (key.match(/.{1,5}/g) ?? []).join(' '), url } : undefined;
}
