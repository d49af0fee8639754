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

  test('records the time of the others', () => {
    learnTime(answerAt(Date.now() + late), Date.now());
    expect(timeNow() - Date.now()).toBe(late);
    vi.advanceTimersByTime(60_000);
    expect(timeNow() - Date.now()).toBe(late);
  });

  test('whose date is wrong too lives on the day of the others', () => {
    learnTime(answerAt(Date.now() + 2 * 24 * 60 * 60_000), Date.now());
    expect(today()).toEqual(new Date(2026, 2, 4));
  });

  test('still knows the time of the others after it has slept', () => {
    learnTime(answerAt(Date.now() + late), Date.now());
    vi.setSystemTime(Date.now() + 60 * 60_000);
    expect(timeNow() - Date.now()).toBe(late);
  });

  test('goes by its own clock once somebody has set it', () => {
    learnTime(answerAt(Date.now() + late), Date.now());
    vi.setSystemTime(Date.now() + late);
    expect(timeNow()).toBe(Date.now());
  });

  test('a slow answer says little', () => {
    learnTime(answerAt(Date.now()), Date.now() - 60_000);
    expect(timeNow()).toBe(Date.now());
  });
});
