import { DIALOG_DATA, DialogRef } from '@angular/cdk/dialog';
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { Dots } from '#kit/loading/dots';
import { ModalFrame } from '../parts/modalFrame.ts';
import { EmployeurDService, type ExportRequest, type ExportValidation } from './employeurDService.ts';
import { counted } from './counted.ts';

/** Hands the approved hours of a pay period to the user as the spreadsheet that the payroll service takes. */
@Component({
  selector: 'app-export-employeurd-modal',
  imports: [Dots, MatButton, ModalFrame, TranslatePipe],
  template: `
    <app-modal-frame [heading]="'EXPORT' | translate" (closed)="dialog.close()">
      @if (validation(); as found) {
        @for (line of lines(); track $index) {
          <p>{{ line }}</p>
        }
        @if (found.ErrorList.length) {
          <h3>{{ (found.ErrorList.length > 1 ? 'ERRORS' : 'ERROR') | translate }}</h3>
          <ul>
            @for (error of found.ErrorList; track $index) {
              <li>{{ error.Value }}</li>
            }
          </ul>
        } @else if (found.LastExport) {
          <p>{{ 'EXPORT_AGAIN' | translate: { date: found.LastExport.slice(0, 16).replace('T', ' ') } }}</p>
        } @else {
          <p>{{ 'EXPORT_INFO_3' | translate }}</p>
        }
      } @else if (failure()) {
        <p role="alert">{{ failure() }}</p>
        <button matButton type="button" (click)="validate()">{{ 'RETRY' | translate }}</button>
      } @else {
        <app-dots [label]="'LOADING' | translate" />
      }
      <footer>
        <button matButton="outlined" type="button" (click)="dialog.close()">
          {{ 'CANCEL' | translate }}
        </button>
        <button
          matButton="filled"
          type="button"
          [disabled]="busy() || validation()?.ErrorList?.length !== 0"
          (click)="download()"
        >
          {{ 'DOWNLOAD' | translate }}
        </button>
      </footer>
    </app-modal-frame>
  `,
  styleUrl: '../parts/choices.scss',
})
export class ExportEmployeurdModalComponent {
  protected readonly dialog = inject(DialogRef);
  private readonly request = inject<ExportRequest>(DIALOG_DATA);
  private readonly service = inject(EmployeurDService);
  private readonly translate = inject(TranslateService);

  protected readonly validation = signal<ExportValidation | undefined>(undefined);
  protected readonly failure = signal('');
  protected readonly busy = signal(false);
  protected readonly lines = computed(() => {
    const { AffectedEmployees = 0, AffectedTransactions = 0 } = this.validation() ?? {};
    const text = (key: string) => String(this.translate.instant(key));
    return [
      counted(text('EXPORT_INFO_1'), AffectedEmployees),
      counted(text('EXPORT_INFO_2'), AffectedTransactions),
    ];
  });

  constructor() {
    void this.validate();
  }

  protected async validate(): Promise<void> {
    this.failure.set('');
    try {
      this.validation.set(await this.service.validateExport(this.request));
    } catch (error) {
      this.failure.set((error as Error).message);
    }
  }

  /** A failed download can be tried again. */
  protected async download(): Promise<void> {
    if (this.busy()) return;
    this.busy.set(true);
    const isDone = await this.service.download(this.request);
    this.busy.set(false);
    if (isDone) this.dialog.close();
  }
}
