import { HttpFailure } from '#kit/http/http';
import { withOverride } from '#kit/requests/networkSettings';
import {
  fallBackSettings,
  judgeHttp,
  judgeQuery,
  judgeSave,
  reachesPeople,
  timeoutOf,
} from './networkRules.ts';

const failure = (status: number, data: unknown = null, message = '') =>
  new HttpFailure(status, data, message);
const sql = (ExceptionMessage: string) => ({
  ExceptionType: 'MySql.Data.MySqlClient.MySqlException',
  ExceptionMessage,
});
const inner = (ExceptionType: string) => ({ InnerException: { ExceptionType } });

test.each([
  ['no answer is tried again', judgeHttp(), failure(0), 'retry'],
  ['a time-out is tried again', judgeHttp(), failure(-1), 'retry'],
  ['but not what has left for people', judgeHttp({ once: true }), failure(-1), 'final'],
  ['an error of the server is final', judgeHttp(), failure(500), 'final'],
  ['but does not end the session', judgeHttp({ ofSession: true }), failure(500), 'retry'],
  ['a database that is busy is tried again', judgeHttp(), failure(500, sql('Deadlock found')), 'retry'],
  [
    'but not by what has left for some people',
    judgeHttp({ once: true }),
    failure(500, sql('Deadlock found')),
    'final',
  ],
  ['a duplicate is final', judgeHttp(), failure(500, sql("Duplicate entry '5'")), 'final'],
  ['a refused session', judgeHttp({ errorsArePermanent: true }), failure(401), 'refused'],
  [
    'every other failure is final where the caller says so',
    judgeHttp({ errorsArePermanent: true }),
    failure(503),
    'final',
  ],
  ['a query on an unknown column', judgeQuery, failure(500, null, "Unknown column 'x'"), 'final'],
  ['any other query that failed', judgeQuery, failure(500), 'retry'],
  ['a query that the user may not make', judgeQuery, failure(403), 'final'],
  [
    'a save that the database refused',
    judgeSave,
    failure(500, inner('System.Data.Entity.Infrastructure.DbUpdateException')),
    'final',
  ],
  ['a save that failed otherwise', judgeSave, failure(500, inner('System.TimeoutException')), 'retry'],
  ['a save that breaks a rule', judgeSave, failure(403, { EntityErrors: [{}] }), 'final'],
  ['a save without an answer', judgeSave, failure(-1), 'retry'],
] as const)('%s', (_, judge, error, verdict) => expect(judge(error, true)).toBe(verdict));

test('while the device works on its own, a 401 says nothing of the session', () => {
  expect([judgeHttp(), judgeQuery, judgeSave].map((judge) => judge(failure(401), false))).toEqual(
    Array(3).fill('retry'),
  );
});

test.each([
  ['a plain call', 'http', '/api/Account/Roles', {}, 10000],
  ['a plain call that may take longer', 'http', '/api/accueil/alertes', { timeout: 120000 }, 120000],
  ['a query', 'executeQuery', '/breeze/Breeze/enfant', {}, 20000],
  [
    'a long query',
    'executeQuery',
    '/breeze/Breeze/rapport_visite_resultat_signature',
    { timeout: 60000 },
    60000,
  ],
  ['a save', 'saveChanges', '/breeze/Breeze/SaveChanges', {}, 60000],
  [
    'a save that its caller gives up early',
    'saveChanges',
    '/breeze/Breeze/SaveChanges',
    { timeout: 10000 },
    15000,
  ],
  ['a plain call to the entity service', 'http', '/breeze/Breeze/ping', {}, 15000],
] as const)('time-out of %s', (_, kind, url, override, expected) => {
  expect(timeoutOf(fallBackSettings, url, withOverride(fallBackSettings[kind], override))).toBe(expected);
});

test.each([
  ['/api/presence/sendSMS', true],
  ['/api/presence/canSendSMS', false],
  ['/api/ficheprotocole/sendalldoc', true],
  ['/api/ficheprotocole/incidentSentStatus', false],
  ['/api/demande/send?id=5', true],
  ['/api/email/changeStatut', true],
  ['/api/email/saveEmail', false],
])('%s writes to people: %s', (url, expected) => expect(reachesPeople(url)).toBe(expected));
