import { Component, computed } from '@angular/core';
import { onDay } from './onDay.ts';
import { FieldBase } from './base.ts';
import { Field } from './field.ts';
import { timeOf } from './write.ts';

/** `<app-date-time label="Date" [(value)]="evenement.date" />`: a day and its hour. A day without an hour begins at midnight. */
@Component({
  selector: 'app-date-time',
  template: `
    <app-field
      kind="date"
      [label]="label()"
      [required]="required()"
      [disabled]="disabled()"
      [readonly]="readonly()"
      [hideLabel]="hideLabel()"
      [messages]="problems()"
      [hint]="hint()"
      [value]="day()"
      (valueChange)="setDay($event)"
    />
    <app-field
      kind="time"
      hideLabel
      [label]="label() + ' : heure'"
      [disabled]="disabled() || !value()"
      [readonly]="readonly()"
      [value]="time()"
      (valueChange)="setTime($event)"
    />
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: 3fr 2fr;
      gap: 8px;
      min-width: 0;
    }
    /* Beside the entry of the day, below whose label it stands, whatever is told of the day. */
    :host(:not(.bare)) app-field:last-child {
      padding-top: calc(1.125rem + 4px);
    }
  `,
  host: { '[class.bare]': 'hideLabel()' },
  imports: [Field],
})
export class DateTimeField extends FieldBase<Date> {
  // In the forms in which the two entries read what is typed: another one would change the text under the cursor.
  protected readonly day = computed(() => {
    const date = this.value();
    return date && new Date(date.getFullYear(), date.getMonth(), date.getDate());
  });
  protected readonly time = computed(() => timeOf(this.value()));

  protected setDay(day: Date | null): void {
    const before = this.value();
    const date = day && new Date(day);
    date?.setHours(before?.getHours() ?? 0, before?.getMinutes() ?? 0);
    this.value.set(date);
  }

  protected setTime(time: string | null): void {
    const date = onDay(this.value()!, time ?? 'PT0S');
    if (timeOf(date) !== this.time()) this.value.set(date);
  }
}
