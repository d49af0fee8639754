import { TestBed } from '@angular/core/testing';
import { Common } from '../../../common/common.ts';
import { events } from '../../../common/events.ts';
import { Reload } from '../../../services/unsent/reload.ts';
import { Security } from '../../../services/security.ts';
import { TestDevice } from '../../../services/testing.ts';
import { Jour } from '../jour/jour.ts';
import { Rechargement } from './rechargement.ts';

const done: string[] = [];
const beginNewDay = vi.fn(() => false);
const hasInternetConnection = vi.fn(async () => true);

beforeEach(() => {
  done.length = 0;
  vi.useFakeTimers({ now: new Date(2026, 2, 2, 4, 30) });
  new TestDevice();
  TestBed.configureTestingModule({
    providers: [
      Rechargement,
      { provide: Jour, useValue: { beginNewDay, followPeriods: () => {} } },
      { provide: Security, useValue: { hasInternetConnection } },
      { provide: Reload, useValue: { whenPossible: () => done.push('reload') } },
    ],
  });
  TestBed.inject(Rechargement);
  TestBed.runInInjectionContext(() =>
    TestBed.inject(Common).on(events.refresh, () => void done.push('refresh')),
  );
});
afterEach(() => {
  vi.useRealTimers();
  delete window.device;
});

test('a screen that stays open loads anew in the night that follows', () => {
  vi.advanceTimersByTime(24 * 3600_000 + 29 * 60_000);
  expect(done).toEqual([]);
  vi.advanceTimersByTime(60_000);
  expect(done).toEqual(['reload']);
});

test('a new day is loaded as soon as it begins', () => {
  beginNewDay.mockReturnValueOnce(true);
  vi.advanceTimersByTime(60_000);
  expect(done).toEqual(['refresh']);
});

test('without a network the cards stay, and the day is loaded once it is back', async () => {
  hasInternetConnection.mockResolvedValueOnce(false).mockResolvedValueOnce(false);
  expect(await TestBed.inject(Rechargement).canLoad()).toBe(false);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(done).toEqual([]);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(done).toEqual(['refresh']);
  expect(await TestBed.inject(Rechargement).canLoad()).toBe(true);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(done).toEqual(['refresh']);
});

test('a network that only keeps silent holds nobody up', async () => {
  hasInternetConnection.mockReturnValueOnce(new Promise(() => undefined));
  const canLoad = TestBed.inject(Rechargement).canLoad();
  await vi.advanceTimersByTimeAsync(3000);
  expect(await canLoad).toBe(false);
});

test('a screen that was left while the network was slow loads nothing any more', async () => {
  const connection = Promise.withResolvers<boolean>();
  hasInternetConnection.mockReturnValueOnce(connection.promise);
  const canLoad = TestBed.inject(Rechargement).canLoad();
  TestBed.resetTestingModule();
  connection.resolve(true);
  expect(await canLoad).toBe(false);
});

test.each([
  [10 * 60 + 59, []],
  [11 * 60, ['refresh']],
  [60 * 60 + 30, ['refresh']],
  [61 * 60, ['reload']],
])('a phone that slept for %i seconds', (seconds, expected) => {
  const turn = (hidden: boolean) => {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(hidden);
    document.dispatchEvent(new Event('visibilitychange'));
  };
  turn(true);
  vi.setSystemTime(Date.now() + seconds * 1000);
  turn(false);
  expect(done).toEqual(expected);
});
