import { toWire } from './wire.ts';

test.each([
  ['midnight is a day', new Date(2026, 2, 8), '2026-03-08T00:00:00'],
  ['the end of a day belongs to it', new Date(2026, 2, 8, 23, 59, 59, 999), '2026-03-08T23:59:59'],
  ['any other time is an instant', new Date(2026, 2, 8, 0, 0, 1), new Date(2026, 2, 8, 0, 0, 1)],
])('%s', (_, time, sent) => expect(toWire(time)).toEqual(sent));

test('what a clock shows travels as it stands', () => {
  expect(toWire(new Date(2026, 2, 8, 16, 30), true)).toBe('2026-03-08T16:30:00');
});
