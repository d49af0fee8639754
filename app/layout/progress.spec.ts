import { TestBed } from '@angular/core/testing';
import { Common } from '../common/common.ts';
import { events } from '../common/events.ts';
import { Logger } from '../common/logger.ts';
import { Progress } from './progress.ts';
import { Status } from './status.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

describe('covering the page', () => {
  let progress: Progress;
  let common: Common;
  beforeEach(() => {
    progress = TestBed.inject(Progress);
    common = TestBed.inject(Common);
  });

  test.each([
    ['two of four steps', 4, 2, 50],
    ['more steps than announced', 4, 5, 95],
    ['no number of steps', 0, 3, 20],
  ])('%s', (_, steps, done, expected) => {
    common.broadcast(events.refreshStart, { steps });
    for (let step = 0; step < done; step++) common.broadcast(events.progressStep);
    expect(progress.percentage()).toBe(expected);
  });

  test('work that follows another at once keeps the page covered', () => {
    common.broadcast(events.refreshStart);
    common.broadcast(events.refreshEnd);
    vi.advanceTimersByTime(150);
    common.broadcast(events.refreshStart);
    vi.advanceTimersByTime(500);
    expect(progress.isRefreshing()).toBe(true);
    common.broadcast(events.refreshEnd);
    vi.advanceTimersByTime(200);
    expect(progress.isRefreshing()).toBe(false);
  });

  test('only the end of a network problem lifts the cover that it brought', () => {
    common.broadcast(events.networkProblemStart);
    common.broadcast(events.refreshEnd);
    vi.advanceTimersByTime(500);
    expect([progress.isRefreshing(), progress.networkProblem()]).toEqual([true, true]);
    common.broadcast(events.networkProblemStop);
    vi.advanceTimersByTime(200);
    expect([progress.isRefreshing(), progress.networkProblem()]).toEqual([false, false]);
  });

  test('a screen that covered the page itself also lifts the cover', () => {
    common.broadcast(events.refreshStart);
    common.broadcast(events.networkProblemStart);
    common.broadcast(events.refreshEnd);
    vi.advanceTimersByTime(200);
    expect(progress.isRefreshing()).toBe(false);
  });
});

describe('messages', () => {
  let status: Status;
  const log = (level: Parameters<Logger['getLogFn']>[1], message: string, show?: boolean) =>
    TestBed.inject(Logger).getLogFn('test', level)(message, undefined, show);
  beforeEach(() => {
    status = TestBed.inject(Status);
    vi.spyOn(console, 'error').mockReturnValue();
  });

  test.each([
    ['success', 5, 'Fait', undefined],
    ['save', 5, 'Enregistrement effectué', undefined],
    ['error', 120, 'Une erreur est survenue', 'Fait'],
  ] as const)('%s stays for %i seconds', (level, seconds, text, details) => {
    log(level, 'Fait');
    expect(status.current()).toMatchObject({ text });
    expect(status.current()?.details).toBe(details);
    vi.advanceTimersByTime(seconds * 1000 - 1);
    expect(status.current()).not.toBeNull();
    vi.advanceTimersByTime(1);
    expect(status.current()).toBeNull();
  });

  test('a newer message has its own time, and the last ten stay', () => {
    log('error', 'a');
    for (let i = 1; i <= 10; i++) log('log', `${i}`);
    log('log', 'silent', false);
    vi.advanceTimersByTime(5000);
    expect(status.current()).toBeNull();
    expect(status.texts().map(({ text }) => text)).toEqual([
      '10',
      '9',
      '8',
      '7',
      '6',
      '5',
      '4',
      '3',
      '2',
      '1',
    ]);
  });
});
