import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { writeDate } from '#kit/fields/write';
import { WeekFilter, type WeekRange } from './weekFilter.ts';

@Component({
  imports: [WeekFilter],
  template: `<app-week-filter
    [date]="date()"
    [oneDayMode]="oneDayMode()"
    [allowFuture]="allowFuture()"
    (rangeChange)="load($event)"
  />`,
})
class Horaire {
  readonly date = signal<Date | null>(new Date(2024, 8, 8));
  readonly oneDayMode = signal(false);
  readonly allowFuture = signal(true);
  readonly loads: string[] = [];

  load({ start, end, mustLoad }: WeekRange): void {
    this.loads.push(`${writeDate(start)} ${writeDate(end)} ${mustLoad}`);
    if (!this.oneDayMode()) this.date.set(start);
  }
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 8, 18, 10) });
  vi.stubGlobal('matchMedia', () => ({ matches: true, addEventListener: () => undefined }));
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('each new week or day is told once, also to a screen that writes it back', async () => {
  const fixture = TestBed.createComponent(Horaire);
  const { loads, date, oneDayMode, allowFuture } = fixture.componentInstance;
  const [back, , forward] = (fixture.nativeElement as HTMLElement).getElementsByTagName('button');
  const last = async () => {
    await fixture.whenStable();
    return loads.splice(0);
  };
  expect(await last()).toEqual(['2024-09-02 2024-09-08 true']);
  forward!.click();
  expect(await last()).toEqual(['2024-09-09 2024-09-15 true']);
  date.set(new Date(2024, 7, 1));
  expect(await last()).toEqual(['2024-07-29 2024-08-04 false']);
  oneDayMode.set(true);
  expect(await last()).toEqual(['2024-09-18 2024-09-18 true']);
  allowFuture.set(false);
  await last();
  expect(forward!.disabled).toBe(true);
  back!.click();
  expect(await last()).toEqual(['2024-09-17 2024-09-17 true']);
  expect(forward!.disabled).toBe(false);
  forward!.click();
  await last();
  // It was left open overnight.
  vi.setSystemTime(new Date(2024, 8, 19, 7));
  document.dispatchEvent(new Event('visibilitychange'));
  await last();
  expect(forward!.disabled).toBe(false);
});
