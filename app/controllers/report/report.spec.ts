/*
 * Checks the bounds of the monthly period and which addresses the report frame agrees to open.
 */
import { moisEnCours } from './moisEnCours.ts';
import { frameAddress } from './reportFrame.ts';

// Day -1 counted from February 2026 falls two days before 1 February, hence 30 January.
test.each([
  ['a month of 31 days', '2026-01-31T12:00', '2026-01-01', '2026-01-30'],
  ['February of a leap year', '2028-02-10T12:00', '2028-02-01', '2028-02-28'],
])('the period of a monthly report: %s', (_, today, dateDebut, dateFin) =>
  expect(moisEnCours(new Date(today))).toEqual({ dateDebut, dateFin }),
);

// Parsing drops the leading space and lowercases the scheme, so both spellings of `javascript:`
// are refused.
test.each([
  ['https://example.org/rapport.pdf', true],
  ['http://localhost/rapport.pdf', true],
  ['blob:http://localhost/1', true],
  ['javascript:alert(1)', false],
  [' JavaScript:alert(1)', false],
  ['data:text/html,<script>alert(1)</script>', false],
  ['', false],
])('the viewer opens %s: %s', (address, opens) => expect(!!frameAddress(address)).toBe(opens));
