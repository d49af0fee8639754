import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { onNewDay } from './newDay.ts';

test('a page that stays open learns once that another day has begun', () => {
  vi.useFakeTimers({ now: new Date('2026-03-06T23:59:30') });
  const action = vi.fn();
  @Component({ template: '' })
  class Page {
    constructor() {
      onNewDay(action);
    }
  }
  const page = TestBed.createComponent(Page);
  vi.advanceTimersByTime(60_000);
  expect(action).not.toHaveBeenCalled();
  vi.advanceTimersByTime(60_000);
  expect(action).toHaveBeenCalledTimes(1);
  vi.setSystemTime(new Date('2026-03-09T07:00'));
  document.dispatchEvent(new Event('visibilitychange'));
  expect(action).toHaveBeenCalledTimes(2);
  page.destroy();
  vi.setSystemTime(new Date('2026-03-10T07:00'));
  vi.advanceTimersByTime(20_000);
  document.dispatchEvent(new Event('visibilitychange'));
  expect(action).toHaveBeenCalledTimes(2);
  vi.useRealTimers();
});
