import { DialogRef } from '@angular/cdk/dialog';
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import { Field } from '#kit/fields/field';
import { Dots } from '#kit/loading/dots';
import { isConflict } from '#kit/requests/failures';
import { AlertService } from '../../core/alert.ts';
import { ModalFrame } from '../parts/modalFrame.ts';
import { EmployeurDService } from './employeurDService.ts';

const maxLength = 8;

/** The client's link with the payroll service. Hands back whether it is active. */
@Component({
  selector: 'app-integration-employeurd-modal',
  imports: [Dots, Field, MatButton, ModalFrame, TranslatePipe],
  template: `
    <app-modal-frame [heading]="'EMPLOYEUR_D' | translate" (closed)="cancel()">
      @switch (state()) {
        @case ('loading') {
          <app-dots [label]="'LOADING' | translate" />
        }
        @case ('failed') {
          <p role="alert">{{ 'EMPLOYEUR_D_LOAD_ERROR' | translate }}</p>
          <button matButton type="button" (click)="load()">{{ 'RETRY' | translate }}</button>
        }
        @default {
          <app-field
            kind="text"
            required
            [label]="'CIE_NUMBER' | translate"
            [messages]="isValid() || !trimmed() ? null : ('WARNING_INVALID_CIE_NUMBER' | translate)"
            [(value)]="cieNumber"
          />
          <div class="choice">
            @if (isActive()) {
              <button matButton="outlined" type="button" [disabled]="busy()" (click)="deactivate()">
                {{ 'DEACTIVATE' | translate }}
              </button>
            } @else {
              <button
                matButton="outlined"
                type="button"
                [disabled]="busy() || !isValid()"
                (click)="activate()"
              >
                {{ 'ACTIVATE' | translate }}
              </button>
            }
          </div>
        }
      }
      <footer>
        <button matButton="outlined" type="button" (click)="cancel()">{{ 'CANCEL' | translate }}</button>
        <button
          matButton="filled"
          type="button"
          [disabled]="state() !== 'ready' || busy() || !isValid()"
          (click)="ok()"
        >
          {{ 'OK' | translate }}
        </button>
      </footer>
    </app-modal-frame>
  `,
  styleUrl: '../parts/choices.scss',
})
export class IntegrationEmployeurdModalComponent {
  private readonly alerts = inject(AlertService);
  private readonly dialog = inject<DialogRef<boolean | undefined>>(DialogRef);
  private readonly service = inject(EmployeurDService);

  protected readonly state = signal<'loading' | 'ready' | 'failed'>('loading');
  protected readonly isActive = signal(false);
  protected readonly busy = signal(false);
  protected readonly cieNumber = signal<string | null>('');
  private readonly stored = signal('');
  protected readonly trimmed = computed(() => (this.cieNumber() ?? '').trim());
  protected readonly isValid = computed(() => !!this.trimmed() && this.trimmed().length <= maxLength);

  constructor() {
    void this.load();
  }

  protected async load(): Promise<void> {
    this.state.set('loading');
    try {
      const [isActive, { CieNumber }] = await Promise.all([
        this.service.isActive(),
        this.service.getConfiguration(),
      ]);
      this.isActive.set(isActive);
      this.cieNumber.set(CieNumber);
      this.stored.set(CieNumber);
      this.state.set('ready');
    } catch {
      this.state.set('failed');
    }
  }

  /** Without an answer nobody knows whether the link is active: then the caller asks. */
  protected cancel(): void {
    this.dialog.close(this.state() === 'ready' ? this.isActive() : undefined);
  }

  protected ok(): Promise<void> {
    return this.during(async () => {
      if (await this.save()) this.dialog.close(this.isActive());
      else await this.alerts.messageConst('TECHNICAL_LABEL');
    });
  }

  protected activate(): Promise<void> {
    return this.during(async () => {
      if ((await this.save()) && (await this.service.activate()) === true) this.isActive.set(true);
      else await this.alerts.messageConst('TECHNICAL_LABEL');
    });
  }

  protected deactivate(): Promise<void> {
    return this.during(async () => {
      if ((await this.service.deactivate()) === true) this.isActive.set(false);
      else await this.alerts.messageConst('TECHNICAL_LABEL');
    });
  }

  private async save(): Promise<boolean> {
    const CieNumber = this.trimmed();
    const isSaved = await this.service.save({ CieNumber }, { CieNumber: this.stored() });
    if (isSaved) this.stored.set(CieNumber);
    return isSaved;
  }

  /** What failed stays as it was, and the user hears of it. */
  private async during(work: () => Promise<void>): Promise<void> {
    if (this.busy()) return;
    this.busy.set(true);
    try {
      await work();
    } catch (error) {
      const isChanged = isConflict((error as Error).cause);
      await this.alerts.messageConst(isChanged ? 'CIE_NUMBER_CHANGED' : 'TECHNICAL_LABEL');
      if (isChanged) await this.load();
    } finally {
      this.busy.set(false);
    }
  }
}
