import { Component, type WritableSignal, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Field } from '#kit/fields/field';
import { config } from '../../../common/config.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { orTell, whyFailed } from '../../../services/failure.ts';
import { Hophop, type StatutHophop } from '../../../services/hophop.ts';
import type { Installation } from '../../../services/security.ts';
import { reasonOf } from '../../../services/networkRules.ts';

interface Params {
  readonly installation: Installation;
  /** Of every installation; the dialog keeps them up to date. */
  readonly statuts: WritableSignal<readonly StatutHophop[]>;
}

/** Links one installation with an account of the pick-up app: one that it has, or a new one. */
@Component({
  selector: 'app-hophop-dialog',
  templateUrl: './hophopDialog.html',
  styleUrl: './dialog.scss',
  imports: [Field, MatButton, ModalFrame],
})
export class HophopDialog {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly hophop = inject(Hophop);
  readonly modal = inject<Modal<Params, void>>(Modal);
  protected readonly nom = this.modal.params.installation.nom;
  protected readonly domain = config.hophopDomain;

  protected readonly statut = computed(() =>
    this.modal.params.statuts().findLast(({ id }) => id === this.modal.params.installation.id),
  );
  private readonly initial = this.statut();
  protected readonly activated = signal(!!this.initial?.active);
  protected readonly hasAccount = signal(false);
  /** While a call runs nothing can be pressed. */
  protected readonly loading = signal(false);
  protected readonly email = signal<string | null>(this.initial?.email ?? '');
  protected readonly password = signal<string | null>('');
  protected readonly installation = signal<string | null>(this.nom);

  protected reconnect(): void {
    this.hasAccount.set(true);
    this.activated.set(false);
  }

  /** With the account that the installation has. */
  protected activate(): Promise<void> {
    return this.during(async () => {
      const done = this.hophop.activateGlobal(this.id, this.email()!, this.password()!);
      const answer = await orTell(this.confirmDialog, refused, done);
      if (!answer) return;
      if (answer.active) {
        await this.reload();
        this.modal.close();
      }
      const message = answer.message || (answer.active ? '' : whyFailed(refused));
      if (message) void this.tell(message);
    });
  }

  protected create(): Promise<void> {
    return this.during(async () => {
      const answer = await this.hophop
        .createAccount(this.id, this.email()!, this.installation()!)
        .catch((error: unknown) => (reasonOf(error) ? { created: false, message: reasonOf(error)! } : false));
      const isRefused = !!answer && !answer.created;
      // Without an answer the account may be there nevertheless.
      if (!isRefused) await this.reload();
      if (!isRefused && this.statut()?.active) this.modal.close();
      else void this.tell((answer && answer.message) || failed);
    });
  }

  protected deactivate(): Promise<void> {
    return this.during(async () => {
      const done = this.hophop.deactivateGlobal(this.id);
      const isDone = await orTell(this.confirmDialog, "HopHop n'a pas pu être désactivé", done);
      await this.reload();
      if (isDone) this.modal.close();
    });
  }

  private get id(): number {
    return this.modal.params.installation.id;
  }

  private async reload(): Promise<void> {
    this.modal.params.statuts.set(await this.hophop.activeInstallations());
  }

  private async during(work: () => Promise<unknown>): Promise<void> {
    if (this.loading()) return;
    this.loading.set(true);
    try {
      await work();
    } finally {
      this.loading.set(false);
    }
  }

  private tell(message: string): Promise<unknown> {
    return this.confirmDialog.show({ message, okLabel: 'OK' });
  }
}

const refused = "La connexion avec HopHop n'a pas pu être activée";
const failed = 'Une erreur est survenue lors de la création du compte. Communiquez avec nous.';
