import { DIALOG_DATA, DialogRef } from '@angular/cdk/dialog';
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import { Icon } from '#kit/icons/icon';
import { StorageService } from '../../core/storage.ts';
import { ModalFrame } from '../parts/modalFrame.ts';

/** The addresses that this device remembers: pick one, or remove those that don't belong here any more. */
@Component({
  selector: 'app-history-users-modal',
  imports: [Icon, MatButton, MatIconButton, ModalFrame, TranslatePipe],
  template: `
    <app-modal-frame [heading]="'SAVED_USERS' | translate" [closable]="false" (closed)="dialog.close()">
      <button start matButton type="button" (click)="deleteMode.set(!deleteMode())">
        {{ (deleteMode() ? 'COMPLETER' : 'EDIT') | translate }}
      </button>
      <button end matButton type="button" (click)="dialog.close()">{{ 'CLOSE' | translate }}</button>

      <ul>
        @for (name of users(); track name) {
          <li>
            <button class="row" type="button" (click)="userTapped(name)">
              <app-icon name="fa-user" />{{ name }}
            </button>
            @if (deleteMode()) {
              <button
                matIconButton
                class="danger"
                type="button"
                [attr.aria-label]="'REMOVE_USER' | translate: { name }"
                (click)="deleteUser(name)"
              >
                <app-icon name="fa-trash" />
              </button>
            }
          </li>
        } @empty {
          <li class="empty">{{ 'NO_SAVE_USERS' | translate }}</li>
        }
      </ul>
    </app-modal-frame>
  `,
  styleUrls: ['../parts/rows.scss', './list.scss'],
})
export class HistoryUsersModalComponent {
  private readonly storage = inject(StorageService);
  private readonly loginWithSavedEmail = inject<{ loginWithSavedEmail: (name: string) => void }>(DIALOG_DATA)
    .loginWithSavedEmail;
  protected readonly dialog = inject(DialogRef);

  protected readonly users = computed(() => this.storage.savedUsers());
  protected readonly deleteMode = signal(false);

  protected userTapped(name: string): void {
    void this.storage.last_user.set(name);
    this.loginWithSavedEmail(name);
    this.dialog.close();
  }

  protected deleteUser(name: string): void {
    void this.storage.removeUser(name);
  }
}
