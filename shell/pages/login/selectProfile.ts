import { DialogRef } from '@angular/cdk/dialog';
import { Component, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Icon } from '#kit/icons/icon';
import { AlertService } from '../../core/alert.ts';
import { AuthService } from '../../core/auth.ts';
import type { Authentication } from '../../core/authentication.ts';
import { messageOf } from '../../core/refusal.ts';
import { ModalFrame } from '../parts/modalFrame.ts';

/** Lists the profiles of the signed-in user; closes with the chosen one. */
@Component({
  selector: 'app-select-profile-modal',
  imports: [Icon, ModalFrame, TranslatePipe],
  template: `
    <app-modal-frame [heading]="'CHOOSE_YOUR_USER' | translate" (closed)="dialog.close()">
      <ul tabindex="-1" cdkFocusInitial [attr.aria-busy]="!profiles()">
        @for (profile of profiles(); track profile.privateKey) {
          <li>
            <button
              class="row"
              type="button"
              [id]="'btnPersonId_' + profile.personId"
              (click)="choose(profile)"
            >
              <app-icon name="fa-user" />
              <span>
                {{ profile.clientName }}
                @if (isRepeated(profile)) {
                  <small>{{ profile.personName }}, {{ profile.personTypeName }}</small>
                }
              </span>
              @if (profile.locked) {
                <app-icon class="end" name="fa-lock" [label]="'PROFILE_LOCKED' | translate" />
              }
            </button>
          </li>
        } @empty {
          @if (!profiles()) {
            <li class="placeholder"></li>
            <li class="placeholder"></li>
          }
        }
      </ul>
    </app-modal-frame>
  `,
  styleUrls: ['../parts/rows.scss', './list.scss'],
})
export class SelectProfileModalComponent {
  private readonly alerts = inject(AlertService);
  private readonly auth = inject(AuthService);
  protected readonly dialog = inject<DialogRef<Authentication>>(DialogRef);

  /** Absent until the server has answered. */
  protected readonly profiles = signal<readonly Authentication[] | undefined>(undefined);

  constructor() {
    void this.load();
  }

  private async load(): Promise<void> {
    try {
      this.profiles.set(await this.auth.getProfiles());
    } catch (failure) {
      const question = { message: messageOf(failure), ok: 'RETRY', cancel: 'CLOSE' };
      if (await this.alerts.messageWithAction(question)) await this.load();
      else this.dialog.close();
    }
  }

  /** An employee may be a parent at the same place: its name alone does not tell the two apart. */
  protected isRepeated({ clientName }: Authentication): boolean {
    return this.profiles()!.filter((profile) => profile.clientName === clientName).length > 1;
  }

  protected choose(profile: Authentication): void {
    if (profile.locked) void this.alerts.messageConst('SECURITY_BLOCKED');
    else this.dialog.close(profile);
  }
}
