import { rangeOf, step } from './weeks.ts';

const date = (text: string) => new Date(`${text}T10:30`);
const week = { oneDayMode: false, days: 7, weekend: true };
const day = { ...week, oneDayMode: true };
const workday = { ...day, weekend: false };

test.each([
  ['a Sunday belongs to the week before', '2024-09-08', week, '2024-09-02', '2024-09-08'],
  ['a week without its weekend', '2024-09-04', { ...week, days: 5 }, '2024-09-02', '2024-09-06'],
  ['a day alone', '2024-09-08', day, '2024-09-08', '2024-09-08'],
])('%s', (_, from, mode, start, end) => {
  expect(rangeOf(date(from), mode)).toEqual({ start: date(start), end: date(end) });
});

test.each([
  [
    'weeks go by seven days, however many are shown',
    '2024-09-04',
    { ...week, days: 5 },
    '2024-08-28',
    '2024-09-11',
  ],
  ['days, through the change of the hour', '2024-11-03', day, '2024-11-02', '2024-11-04'],
  ['Friday', '2024-09-06', workday, '2024-09-05', '2024-09-09'],
  ['Saturday', '2024-09-07', workday, '2024-09-06', '2024-09-09'],
  ['Sunday', '2024-09-08', workday, '2024-09-06', '2024-09-09'],
  ['Monday', '2024-09-09', workday, '2024-09-06', '2024-09-10'],
])('before and after: %s', (_, from, mode, before, after) => {
  expect([step(date(from), -1, mode), step(date(from), 1, mode)]).toEqual([date(before), date(after)]);
});
