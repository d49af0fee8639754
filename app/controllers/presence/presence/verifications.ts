import { Injectable, inject, signal, untracked } from '@angular/core';
import { timeNow } from '#kit/timing/clock';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Database } from '../../../services/database.ts';
import { Security } from '../../../services/security.ts';
import { Demandes } from './demandes.ts';

const otherZone =
  'Le fuseau horaire de votre appareil ne correspond pas à celui associé à votre compte. Veuillez changer le fuseau horaire dans les paramètres de votre appareil.';

/** What the attendance screen asks the server about device and settings. A failure holds nothing up. */
@Injectable()
export class Verifications {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly database = inject(Database);
  private readonly demandes = inject(Demandes);
  private readonly security = inject(Security);

  /** Parents can be asked by SMS whether an absence is right. Never without a connection. */
  readonly canSendSMS = signal(false);
  /** Until its user has read it. */
  private warning?: Promise<unknown>;

  async load(): Promise<void> {
    if (!untracked(this.database.isOnline)) return;
    await Promise.all([this.validateTimeZone(), this.validateCanSendSMS()]);
  }

  private async validateTimeZone(): Promise<void> {
    const params = {
      installationId: this.security.getInstallationId(),
      offset: offsetOf(new Date(timeNow())),
    };
    if ((await this.demandes.ask('checktimezone', params)) !== false) return;
    this.warning ??= this.confirmDialog
      .show({ message: otherZone, okLabel: 'OK' })
      .finally(() => (this.warning = undefined));
  }

  private async validateCanSendSMS(): Promise<void> {
    this.canSendSMS.set((await this.demandes.ask('canSendSMS')) === true);
  }
}

/** "-0500" */
function offsetOf(date: Date): string {
  const minutes = -date.getTimezoneOffset();
  const two = (value: number) => String(Math.floor(value)).padStart(2, '0');
  return (minutes < 0 ? '-' : '+') + two(Math.abs(minutes) / 60) + two(Math.abs(minutes) % 60);
}
