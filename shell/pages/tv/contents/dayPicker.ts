/*
 * Lets a day be chosen in a dialog and hands it to the parent of the button that opened it. The
 * button shows its `value` input; a tap passes that value and the bounds to the calendar as dialog
 * data, and the chosen day comes back as the result of closing. Nothing here writes to `value`:
 * the parent has to take the day from `chosen` and pass it in again for the button to change.
 */
import { DIALOG_DATA, DialogRef } from '@angular/cdk/dialog';
import { Component, inject, input, output, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatCalendar } from '@angular/material/datepicker';
import { TranslatePipe } from '@ngx-translate/core';
import { writeDate } from '#kit/fields/write';
import { frenchCalendar } from '#kit/layout/calendar';
import { ModalService } from '../../../core/modal.ts';
import { ModalFrame } from '../../parts/modalFrame.ts';

interface Days {
  readonly value: Date | null;
  /**
   * A null bound leaves that side of the calendar open.
   */
  readonly min: Date | null;
  readonly max: Date | null;
}

/** A calendar of days; "OK" closes it with the chosen one. */
@Component({
  selector: 'app-date-time-picker-modal',
  imports: [MatButton, MatCalendar, ModalFrame, TranslatePipe],
  template: `
    <app-modal-frame [heading]="'CHOOSE_DAY' | translate" (closed)="dialog.close()">
      <mat-calendar
        [selected]="day()"
        [startAt]="days.value"
        [minDate]="days.min"
        [maxDate]="days.max"
        (selectedChange)="day.set($event)"
      />
      <footer>
        <button matButton="outlined" type="button" (click)="dialog.close()">
          {{ 'CANCEL' | translate }}
        </button>
        <button matButton="filled" type="button" [disabled]="!day()" (click)="dialog.close(day()!)">
          {{ 'OK' | translate }}
        </button>
      </footer>
    </app-modal-frame>
  `,
  styleUrl: '../../parts/choices.scss',
  styles: ':host { --modal-width: 22rem; }',
  providers: frenchCalendar,
})
export class DateTimePickerModalComponent {
  protected readonly dialog = inject<DialogRef<Date>>(DialogRef);
  protected readonly days = inject<Days>(DIALOG_DATA);
  /**
   * Starts on the day already set, so "OK" is enabled at once when there is one. It reads `days`
   * and has to stay below that field.
   */
  protected readonly day = signal(this.days.value);
}

/** Shows a day, and lets the user choose another. */
@Component({
  selector: 'app-date-time-picker',
  imports: [MatButton, TranslatePipe],
  template: `
    <button
      matButton="outlined"
      type="button"
      [attr.aria-label]="label() + ' ' + text()"
      (click)="openModal()"
    >
      {{ text() || ('NONE_FEM' | translate) }}
    </button>
  `,
})
export class DateTimePickerComponent {
  private readonly modals = inject(ModalService);
  readonly label = input.required<string>();
  readonly value = input.required<Date | null>();
  readonly min = input<Date | null>(null);
  readonly max = input<Date | null>(null);
  readonly chosen = output<Date>();

  protected text(): string {
    const value = this.value();
    // The empty string makes the template fall back to the translated 'NONE_FEM'.
    return value ? writeDate(value) : '';
  }

  protected async openModal(): Promise<void> {
    // The dialog gets the inputs as they are now; later changes to them don't reach it.
    const days: Days = { value: this.value(), min: this.min(), max: this.max() };
    const day = await this.modals.open<Date>(DateTimePickerModalComponent, days);
    // Cancelling closes without a day, and then nothing is emitted.
    if (day) this.chosen.emit(day);
  }
}
