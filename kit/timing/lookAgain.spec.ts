import { TestBed } from '@angular/core/testing';
import { lookAgain } from './lookAgain.ts';

const minute = 60_000;

test('a silent server is asked once, not every five minutes, and the page says since when it knows nothing', async () => {
  vi.useFakeTimers({ now: new Date('2026-03-06T08:00') });
  const answers: (() => void)[] = [];
  const look = vi.fn(() => new Promise<void>((resolve) => answers.push(resolve)));
  const silentSince = TestBed.runInInjectionContext(() => lookAgain(look));
  await vi.advanceTimersByTimeAsync(5 * minute);
  answers[0]!();
  await vi.advanceTimersByTimeAsync(5 * minute);
  expect([look.mock.calls.length, silentSince()]).toEqual([2, null]);
  await vi.advanceTimersByTimeAsync(60 * minute);
  expect([look.mock.calls.length, silentSince()]).toEqual([2, +new Date('2026-03-06T08:05')]);
  answers[1]!();
  await vi.advanceTimersByTimeAsync(5 * minute);
  expect([look.mock.calls.length, silentSince()]).toEqual([3, null]);
  vi.useRealTimers();
});
