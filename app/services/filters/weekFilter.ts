import {
  Component,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  numberAttribute,
  output,
  signal,
  untracked,
} from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { writeDate, writeDay } from '#kit/fields/write';
import { Icon } from '#kit/icons/icon';
import { media } from '#kit/media/media';
import { houseTime, today } from '#kit/timing/house';
import { onNewDay } from '#kit/timing/newDay';
import { Choices } from '../../common/choices.ts';
import { getMonday } from '../../common/dates.ts';
import { type Range, type WeekMode, rangeOf, step } from './weeks.ts';

export interface WeekRange extends Range {
  /** False when the range follows a `date` that the screen itself has changed. */
  readonly mustLoad: boolean;
}

/**
 * `<app-week-filter allowFuture days="5" [date]="date()" (rangeChange)="charger($event)" />`: back, calendar, forward.
 * It tells each new week or day once, the first as soon as it appears.
 */
@Component({
  selector: 'app-week-filter',
  templateUrl: './weekFilter.html',
  styleUrl: './weekFilter.scss',
  imports: [Icon, MatButton, MatIconButton],
})
export class WeekFilter {
  private readonly choices = inject(Choices);

  /** The date whose week is shown; without it, today. */
  readonly date = input<Date | null>();
  /** Without it nobody goes further than the week of `date`, or than today. */
  readonly allowFuture = input(false, { transform: booleanAttribute });
  /** The last day that the calendar offers, where the arrows go further. */
  readonly latest = input<Date>();
  readonly oneDayMode = input(false, { transform: booleanAttribute });
  readonly days = input(7, { transform: numberAttribute });
  readonly weekend = input(true, { transform: booleanAttribute });
  readonly rangeChange = output<WeekRange>();

  private readonly mode = computed<WeekMode>(() => ({
    oneDayMode: this.oneDayMode(),
    days: this.days(),
    weekend: this.weekend(),
  }));
  private readonly selectedDate = linkedSignal({
    source: () => ({ date: this.date(), oneDayMode: this.oneDayMode() }),
    computation: (
      { date, oneDayMode },
      before?: { source: { date?: Date | null; oneDayMode: boolean }; value: Date },
    ): Date => {
      if (before && oneDayMode && !before.source.oneDayMode) return today();
      if (before && before.source.date === date) return before.value;
      return date ?? today();
    },
  });
  private readonly range = computed(() => rangeOf(this.selectedDate(), this.mode()));
  protected readonly selectedRange = computed(() => {
    const { start, end } = this.range();
    return this.oneDayMode() ? writeDate(start) : `${writeDate(start)} au ${writeDate(end)}`;
  });
  /** Where there is no room for the dates, the week is still told: "28 déc." */
  protected readonly firstDay = computed(() =>
    writeDay(this.range().start, { day: 'numeric', month: 'short' }),
  );
  /** A screen that stays open goes on to the new week. */
  private readonly today = signal(today());
  protected readonly isLast = computed(() => {
    if (this.allowFuture()) return false;
    const [start, now] = [writeDate(this.range().start), this.today()];
    if (this.oneDayMode()) return start >= writeDate(now);
    return start === writeDate(getMonday(this.date() ?? now)) || start >= writeDate(getMonday(now));
  });
  protected readonly hasText = media('(min-width: 768px)');

  constructor() {
    onNewDay(() => this.today.set(today()));
    let before: { range: string; date?: Date | null } | undefined;
    effect(() => {
      const now = { range: this.selectedRange(), date: this.date() };
      const mustLoad = !before || before.date === now.date;
      const isNew = before?.range !== now.range;
      before = now;
      if (isNew) untracked(() => this.rangeChange.emit({ ...this.range(), mustLoad }));
    });
  }

  protected move(direction: 1 | -1): void {
    this.selectedDate.update((date) => step(date, direction, this.mode()));
  }

  protected async open(): Promise<void> {
    const max = this.latest() ?? (this.allowFuture() ? undefined : houseTime());
    const date = await this.choices.selectDate({ date: this.selectedDate(), max, today: true });
    if (date) this.selectedDate.set(date);
  }
}
