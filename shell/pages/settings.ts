import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatSlideToggle, type MatSlideToggleChange } from '@angular/material/slide-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { onPull } from '#kit/page/pull';
import { Dots } from '#kit/loading/dots';
import { ClientOptionService, type CodePolicy } from '../core/entities/optionServices.ts';
import { injectClose } from './parts/close.ts';
import { ModalFrame } from './parts/modalFrame.ts';

const labels = {
  admin: ['OTP_ADMIN_REQUIRED', 'OTP_ADMIN_MANDATORY'],
  educator: ['OTP_EDUCATOR_REQUIRED', 'OTP_EDUCATOR_MANDATORY'],
  contact: ['OTP_CONTACT_REQUIRED', 'OTP_CONTACT_MANDATORY'],
} as const;

/** For administrators: whose sign-in needs a code. A dialog, and a page of its own address. */
@Component({
  selector: 'app-settings',
  imports: [Dots, MatButton, MatSlideToggle, ModalFrame, TranslatePipe],
  template: `
    <app-modal-frame [heading]="'SECURITY' | translate" (closed)="close()">
      <h3>{{ 'OTP' | translate }}</h3>
      @for (policy of policies(); track policy.group) {
        <div class="choice">
          <mat-slide-toggle
            hideIcon
            [checked]="policy.required || policy.mandatory"
            [disabled]="policy.mandatory || saving()"
            (change)="toggle(policy, $event)"
          >
            {{ labels[policy.group][0] | translate }}
          </mat-slide-toggle>
          @if (policy.mandatory) {
            <small>{{ labels[policy.group][1] | translate }}</small>
          }
        </div>
      } @empty {
        @if (policies()) {
          <p>{{ 'OTP_GLOBAL_DISABLED_WARNING' | translate }}</p>
        } @else if (failed()) {
          <p>{{ 'OPTIONS_LOAD_ERROR' | translate }}</p>
          <button matButton type="button" (click)="loadList()">{{ 'RETRY' | translate }}</button>
        } @else {
          <app-dots [label]="'LOADING' | translate" />
        }
      }
    </app-modal-frame>
  `,
  styleUrl: './parts/choices.scss',
})
export class SettingsPage {
  private readonly options = inject(ClientOptionService);
  protected readonly close = injectClose();
  protected readonly labels = labels;
  /** Absent until the server has answered. */
  protected readonly policies = signal<readonly CodePolicy[] | undefined>(undefined);
  protected readonly failed = signal(false);
  protected readonly saving = signal(false);

  constructor() {
    void this.loadList();
    onPull(() => this.loadList());
  }

  protected async loadList(): Promise<void> {
    this.failed.set(false);
    try {
      this.policies.set(await this.options.codePolicies());
    } catch {
      this.failed.set(true);
    }
  }

  /** A refused change goes back. */
  protected async toggle({ group }: CodePolicy, { checked, source }: MatSlideToggleChange): Promise<void> {
    this.saving.set(true);
    const required = (await this.options.requireCode(group, checked)) ? checked : !checked;
    this.saving.set(false);
    source.checked = required;
    this.policies.update((all) => all?.map((one) => (one.group === group ? { ...one, required } : one)));
  }
}
