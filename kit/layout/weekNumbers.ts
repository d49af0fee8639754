import { Directive, ElementRef, afterEveryRender, booleanAttribute, inject, input } from '@angular/core';
import { MatCalendar } from '@angular/material/datepicker';

const day = 86_400_000;

/** Weeks are counted from the one that holds the year's first Thursday. */
function weekNumber(date: Date): number {
  const midday = Date.UTC(date.getFullYear(), date.getMonth(), date.getDate());
  const thursday = new Date(midday + (4 - (date.getDay() || 7)) * day);
  return Math.ceil(((thursday.getTime() - Date.UTC(thursday.getUTCFullYear(), 0, 1)) / day + 1) / 7);
}

/** `<mat-calendar weekNumbers>`: the number of each week stands before its days. */
@Directive({ selector: 'mat-calendar[weekNumbers]' })
export class WeekNumbers {
  readonly weekNumbers = input(true, { transform: booleanAttribute });

  constructor() {
    const calendar = inject<MatCalendar<Date>>(MatCalendar);
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    afterEveryRender({
      write: () => {
        if (!this.weekNumbers() || calendar.currentView !== 'month') return;
        const { activeDate } = calendar;
        for (const [i, row] of nativeElement.querySelectorAll('tbody tr[role=row]').entries()) {
          const date = new Date(activeDate.getFullYear(), activeDate.getMonth(), 1 + 7 * i);
          row.setAttribute('data-semaine', String(weekNumber(date)));
        }
      },
    });
  }
}
