import { afterCount, notBegun } from './synchroJobs.ts';

const states = (...counts: (number | undefined)[]) => {
  let progress = notBegun;
  return counts.map((count) => {
    const { state, ...now } = afterCount(progress, count);
    progress = now;
    return state;
  });
};
const [running, done, stalled] = ['running', 'done', 'stalled'];

test.each([
  ['no rows are left at once', [0], [done]],
  ['an unread count ends nothing', [5, undefined, 3, 0], [running, running, running, done]],
  ['a minute without a change', [5, 5, 5, 5, 5, 5, 5], [...Array(6).fill(running), stalled]],
  ['a change begins the minute anew', [5, 5, 5, 4, 4, 4, 4, 4, 4], Array(9).fill(running)],
  [
    'a server that is out of reach for a minute',
    Array(6).fill(undefined),
    [...Array(5).fill(running), stalled],
  ],
])('%s', (_, counts, expected) => expect(states(...counts)).toEqual(expected));
