import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatCalendar } from '@angular/material/datepicker';
import { plusMonths } from '#domain/rules/cycle';
import { Field } from '#kit/fields/field';
import { onDay } from '#kit/fields/onDay';
import { timeOf } from '#kit/fields/write';
import { frenchCalendar } from '#kit/layout/calendar';
import { WeekNumbers } from '#kit/layout/weekNumbers';
import { houseTime } from '#kit/timing/house';
import type { DateQuestion } from '../choices.ts';
import { ModalFrame } from './frame.ts';
import { Modal } from './modal.ts';

const inYears = (years: number): Date => plusMonths(houseTime(), 12 * years);

@Component({
  selector: 'app-select-date',
  template: `
    <app-modal [title]="modal.params.title ?? 'Date'">
      <mat-calendar
        [startAt]="date()"
        [minDate]="min"
        [maxDate]="max"
        [selected]="date()"
        [weekNumbers]="!!modal.params.weeks"
        (selectedChange)="date.set($event!)"
      />
      @if (modal.params.time) {
        <app-field kind="time" label="Heure" [(value)]="time" />
      }
      <div modalActions>
        @if (modal.params.today) {
          <button
            matButton="outlined"
            id="ButtonCalendarToday"
            type="button"
            aria-label="Aujourd'hui"
            (click)="modal.close(now)"
          >
            Auj.
          </button>
        }
        <button
          matButton="filled"
          id="ButtonCalendarOK"
          type="button"
          [disabled]="!accepted()"
          (click)="modal.close(accepted()!)"
        >
          OK
        </button>
      </div>
    </app-modal>
  `,
  styles: `
    /* Calendar and rows are drawn by the library. */
    ::ng-deep mat-calendar:has([data-semaine]) tr::before {
      content: attr(data-semaine);
      display: table-cell;
      width: 2em;
      padding-inline-end: 8px;
      vertical-align: middle;
      text-align: center;
      color: var(--app-quiet);
      font: var(--mat-sys-label-medium);
    }
    ::ng-deep mat-calendar:has([data-semaine]) thead tr:first-child::before {
      content: 'Sem.';
    }
  `,
  providers: frenchCalendar,
  imports: [Field, MatButton, MatCalendar, ModalFrame, WeekNumbers],
})
export class SelectDate {
  readonly modal = inject<Modal<DateQuestion, Date>>(Modal);
  protected readonly now = houseTime();
  protected readonly min = this.modal.params.min ?? inYears(-10);
  protected readonly max = this.modal.params.max ?? inYears(10);
  protected readonly date = signal(
    new Date(Math.min(+this.max, Math.max(+this.min, +(this.modal.params.date ?? this.now)))),
  );
  protected readonly time = signal(timeOf(this.date()));

  private readonly hour = viewChild<Field<'time'>>(Field);

  /** The day, at the asked hour or the one that the first date had; null outside the bounds or without a readable hour. */
  protected readonly accepted = computed(() => {
    if (this.modal.params.time && (!this.time() || this.hour()?.isUnread())) return null;
    const date = onDay(this.date(), this.time() ?? 'PT0S');
    // "From now on" includes the minute that has begun.
    const isWithin = date.getTime() + 60_000 > this.min.getTime() && date <= this.max;
    return !this.modal.params.time || isWithin ? date : null;
  });
}
