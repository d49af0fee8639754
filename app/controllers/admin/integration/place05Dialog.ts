import { Component, type WritableSignal, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Field } from '#kit/fields/field';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { orTell } from '../../../services/failure.ts';
import { Place05Service, type Verification } from '../../../services/place05Service.ts';

export interface LienPlace05 {
  readonly active: boolean;
  readonly login: string;
  /** The last time that the account was tried; undefined until the other side has answered. */
  readonly test?: Verification;
}

/** The client's account on the provincial waiting list. An account that is refused there stays linked, and shows it. */
@Component({
  selector: 'app-place05-dialog',
  template: `
    <app-modal title="Passerelle 0-5" [closable]="!isPlace05ButtonLocked()">
      @if (messageErreur()) {
        <p class="panne">{{ messageErreur() }}</p>
      } @else if (!isShowConnectionInfos()) {
        <p>
          L'intégration avec La Place 0-5 est activée. Pour modifier les informations de connexion, vous devez
          cliquer sur le bouton Se reconnecter ci-dessous.
        </p>
      }
      @if (isShowConnectionInfos()) {
        <form id="place05" (submit)="$event.preventDefault(); activate()">
          <app-field
            kind="text"
            label="Identifiant du compte La Place 0-5"
            placeholder="Identifiant"
            [(value)]="login"
          />
          <app-field
            kind="text"
            masked
            label="Mot de passe"
            placeholder="Mot de passe"
            autocomplete="new-password"
            [(value)]="password"
          />
        </form>
      }
      <div modalActions>
        @if (isShowConnectionInfos()) {
          <button
            matButton="filled"
            type="submit"
            form="place05"
            [disabled]="isPlace05ButtonLocked() || !login()?.trim() || !password()"
          >
            Activer
          </button>
        } @else {
          <button matButton class="gauche" type="button" (click)="reconnect()">Se reconnecter</button>
          <button
            matButton="outlined"
            type="button"
            [disabled]="isPlace05ButtonLocked()"
            (click)="deactivate()"
          >
            Désactiver
          </button>
        }
      </div>
    </app-modal>
  `,
  styleUrl: './dialog.scss',
  imports: [Field, MatButton, ModalFrame],
})
export class Place05Dialog {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly service = inject(Place05Service);
  readonly modal = inject<Modal<WritableSignal<LienPlace05>, void>>(Modal);
  private readonly lien = this.modal.params;

  protected readonly isPlace05ButtonLocked = signal(false);
  protected readonly isShowConnectionInfos = signal(!this.lien().active);
  protected readonly messageErreur = signal(
    (this.lien().active && !this.lien().test?.valid && this.lien().test?.message) || '',
  );
  protected readonly login = signal<string | null>(this.lien().login);
  protected readonly password = signal<string | null>('');

  protected reconnect(): void {
    this.messageErreur.set('');
    this.isShowConnectionInfos.set(true);
  }

  protected async activate(): Promise<void> {
    if (this.isPlace05ButtonLocked()) return;
    this.isPlace05ButtonLocked.set(true);
    const login = this.login()!.trim();
    const what = "L'activation n'a pas été effectuée";
    const test = await orTell(this.confirmDialog, what, this.service.activate(login, this.password()!));
    this.isPlace05ButtonLocked.set(false);
    if (!test) return;
    this.lien.set({ active: true, login, test });
    if (test.valid) this.modal.close();
    else if (test.message) await this.confirmDialog.show({ message: test.message, okLabel: 'OK' });
  }

  protected async deactivate(): Promise<void> {
    this.modal.close();
    const what = "La Place 0-5 n'a pas pu être désactivée";
    if (await orTell(this.confirmDialog, what, this.service.deactivate()))
      this.lien.update((lien) => ({ ...lien, active: false }));
  }
}
