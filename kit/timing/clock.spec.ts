import { learnTime, timeAfter, timeNow } from './clock.ts';
import { today } from './house.ts';

const at = (time: string) => new Date(`2026-03-02T${time}`);

test.each([
  ['after the last one, it is the time of the tap', '08:00:00', '09:00:00', '09:00:00'],
  ['a device ten seconds late still follows it', '09:00:10', '09:00:00', '09:00:11'],
  ['so does one that is ten minutes late', '09:10:00', '09:00:00', '09:10:01'],
  ['an hour typed wrongly moves no tap', '17:00:00', '15:00:00', '15:00:00'],
])('%s', (_, last, now, expected) => {
  expect(timeAfter(at(last), at(now).getTime())).toEqual(at(expected));
});

test('who leaves in the hour that comes twice when clocks go back leaves after she came', () => {
  const [arrival, back] = [Date.UTC(2027, 10, 7, 5, 50), Date.UTC(2027, 10, 7, 6)];
  vi.spyOn(Date.prototype, 'getTimezoneOffset').mockImplementation(function (this: Date) {
    return this.getTime() < back ? 240 : 300;
  });
  const minutes = [5, 55].map((minute) => timeAfter(new Date(arrival), back + minute * 60_000).getTime());
  expect(minutes).toEqual([arrival + 1000, back + 55 * 60_000]);
  vi.restoreAllMocks();
});

describe('a device whose clock is ten minutes late', () => {
  const late = 10 * 60_000;
  const answerAt = (time: number) => new Response(null, { headers: { Date: new Date(time).toUTCString() } });

  beforeEach(() => vi.useFakeTimers({ toFake: ['Date', 'performance'], now: at('08:00:00') }));
  afterEach(() => {
    // The next test file runs on the same page: by a clock that was right in 1970, no other date has gone back.
    vi.setSystemTime(1000);
    learnTime(answerAt(Date.now()), Date.now());
    vi.useRealTimers();
  });

  const passes = (ms: number) => () => vi.advanceTimersByTime(ms);
  const jumps = (ms: number) => () => vi.setSystemTime(Date.now() + ms);
  test.each([
    ['records the time of the others', late, 0, passes(0), late],
    ['still does a minute later', late, 0, passes(60_000), late],
    ['still does after it has slept', late, 0, jumps(60 * 60_000), late],
    ['goes by its own clock once somebody has set it', late, 0, jumps(late), 0],
    ['learns little from a slow answer', 0, 60_000, passes(0), 0],
  ])('%s', (_, ahead, took, then, expected) => {
    learnTime(answerAt(Date.now() + ahead), Date.now() - took);
    then();
    expect(timeNow() - Date.now()).toBe(expected);
  });

  test('whose date is wrong too lives on the day of the others', () => {
    learnTime(answerAt(Date.now() + 2 * 24 * 60 * 60_000), Date.now());
    expect(today()).toEqual(new Date(2026, 2, 4));
  });
});
