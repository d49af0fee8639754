import { HttpFailure } from '#kit/http/http';
import { judgeHttp, judgeSave } from './networkRules.ts';

const sql = 'MySql.Data.MySqlClient.MySqlException';
const failure = (status: number, data: unknown = null) => new HttpFailure(status, data, '');

test.each([
  ['no answer', failure(0), 'retry'],
  ['a time-out', failure(-1), 'retry'],
  ['a busy server', failure(503), 'retry'],
  ['an ended session', failure(401), 'refused'],
  ['a refusal', failure(400), 'final'],
  ['a lock in the database', failure(500, { ExceptionType: sql, ExceptionMessage: 'Deadlock' }), 'retry'],
  ['a duplicate', failure(500, { ExceptionType: sql, ExceptionMessage: "Duplicate entry '1'" }), 'final'],
])('a call meets %s', (_, error, verdict) => expect(judgeHttp(error)).toBe(verdict));

test.each([0, -1, 502, 504])('what reaches people is not sent again after status %i', (status) =>
  expect(judgeHttp(failure(status), true)).toBe('final'),
);

test('a save that the database refuses is not sent again', () => {
  const type = 'System.Data.Entity.Infrastructure.DbUpdateException';
  expect(judgeSave(failure(502, { InnerException: { ExceptionType: type } }))).toBe('final');
});
