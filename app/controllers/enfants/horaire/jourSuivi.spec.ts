import { Component, type Signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { writeDate } from '#kit/fields/write';
import { jourSuivi } from './jourSuivi.ts';

test.each([
  ['on its day goes on to the new one', '2026-03-06', '2026-03-09'],
  ['on a day to come stays there', '2026-03-12', '2026-03-12'],
])('a schedule left open over the weekend %s', (_, shown, expected) => {
  vi.useFakeTimers({ now: new Date('2026-03-06T17:00') });
  @Component({ template: '' })
  class Page {
    readonly jour: Signal<Date> = jourSuivi(new Date(`${shown}T00:00`), () => ({ debut: shown, fin: shown }));
  }
  const { componentInstance: page } = TestBed.createComponent(Page);
  vi.setSystemTime(new Date('2026-03-09T07:00'));
  document.dispatchEvent(new Event('visibilitychange'));
  expect(writeDate(page.jour())).toBe(expected);
  vi.useRealTimers();
});
