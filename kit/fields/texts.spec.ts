import { readDate, readNumber, readPhone, readTime } from './read.ts';
import {
  nas,
  phonenumber,
  phonenumbernoext,
  timeOf,
  toDayDesc,
  toTime,
  writeAmount,
  writeDate,
  writeDay,
  writeTime,
} from './write.ts';

test.each([
  ['9,35', 9.35],
  ['9.35', 9.35],
  ['1 234,5', 1234.5],
  ['1 234,50 $', 1234.5],
  ['1,234.50', 1234.5],
  ['1.234.567,8', 1234567.8],
  ['−3', -3],
  [',5', 0.5],
  [' ', null],
  ['12 ans', undefined],
  ['1,2,3', undefined],
  ['-', undefined],
])('the number « %s »', (text, expected) => expect(readNumber(text)).toBe(expected));

test('digits without end, sent by hand, are no number, and hold up nobody', () => {
  expect(readNumber(`${'1'.repeat(200_000)}!`)).toBe(undefined);
}, 2000);

test.each([
  ['2026-03-05', '2026-03-05'],
  ['2026/3/5', '2026-03-05'],
  ['20260305', '2026-03-05'],
  ['05/03/2026', '2026-03-05'],
  ['12/25/2026', '2026-12-25'],
  ['5 mars 2026', '2026-03-05'],
  ['1er février 2026', '2026-02-01'],
  ['jeudi, 5 août 2027', '2027-08-05'],
  ['15 déc. 2026', '2026-12-15'],
  ['2026-03-05T14:30:00', '2026-03-05'],
  ['Le jeudi 5 mars 2026 à 14 h 30', '2026-03-05'],
  ['5 jan. 2026', '2026-01-05'],
  ['Thursday, March 5, 2026', '2026-03-05'],
  ['05 / 03 / 2026', '2026-03-05'],
  ['2026‑03‑05', '2026-03-05'],
  ['', null],
  ['31/02/2026', undefined],
  ['05/03/26', undefined],
  ['5 brumaire 2026', undefined],
  ['5 jui 2026', undefined],
  ['2026111', undefined],
  ['2026-03-05 08:00 au 2026-03-06 17:00', undefined],
  ['demain', undefined],
])('the date « %s »', (text, expected) => {
  const date = readDate(text);
  expect(date ? writeDate(date) : date).toBe(expected);
});

test.each([
  ['8:30', 'PT8H30M'],
  ['8h30', 'PT8H30M'],
  ['8 h 30', 'PT8H30M'],
  ['8 h', 'PT8H'],
  ['8', 'PT8H'],
  ['0830', 'PT8H30M'],
  ['1:30 PM', 'PT13H30M'],
  ['12 a.m.', 'PT0S'],
  ['08:30:00', 'PT8H30M'],
  ['PT8H30M', 'PT8H30M'],
  ['00:05', 'PT5M'],
  ['', null],
  ['24:00', undefined],
  ['8:75', undefined],
  ['midi', undefined],
])('the time « %s »', (text, expected) => expect(readTime(text)).toBe(expected));

test.each([
  [8, 30],
  [8, 0],
  [0, 5],
  [0, 0],
])('an entry shows %i:%i as it reads it', (hours, minutes) => {
  const date = new Date(2026, 2, 5, hours, minutes);
  expect(timeOf(date)).toBe(readTime(writeTime(date)));
});

test.each([
  ['5', '5'],
  ['514', '514'],
  ['5145', '(514) 5'],
  ['514555', '(514) 555'],
  ['5145551', '(514) 555-1'],
  ['5145551234', '(514) 555-1234'],
  ['51455512345', '(514) 555-1234, 5'],
  ['1514', '1514'],
  ['15145', '1 (514) 5'],
  ['15145551234', '1 (514) 555-1234'],
  ['(514) 555-1234 poste 12', '(514) 555-1234, 12'],
  [0, ''],
  [null, ''],
])('the phone number %s', (value, expected) => expect(phonenumber(value)).toBe(expected));

test.each([
  ['+1 514 555-1234', '15145551234'],
  ['Cell : 514.555.1234 (maison)', '5145551234'],
  ['514 555-1234, poste 12', '514555123412'],
  ['514 555-1234 x12', '514555123412'],
  ['(514) 555-1234, 4385559876', '51455512344385559876'],
  ['(514) 5', '5145'],
  ['911', '911'],
  ['', ''],
  ['555-1234', undefined],
  ['514 555-1234 / 438 555-9876', undefined],
  ['514 555-1234 ou 438 555-9876', undefined],
  ['514 555-1234 après 17 h', undefined],
  ['Cell 2 : 514 555-1234', undefined],
  ['1 800 GARDERIE', undefined],
  ['+33 1 23 45 67 89', undefined],
  ['011 33 1 23 45 67 89', undefined],
])('the pasted phone number « %s »', (text, expected) => expect(readPhone(text)).toBe(expected));

test('other numbers and times for reading', () => {
  expect(phonenumbernoext('15145551234567')).toBe('1 (514) 555-1234');
  expect(['555', '5555', '555555555', '5555555556'].map(nas)).toEqual([
    '555',
    '555 5',
    '555 555 555',
    '555 555 555, 6',
  ]);
  expect(['PT6H', 'PT13H45M', 'PT7H30M59S', 'PT25H', 'P1DT2H', ''].map(toTime)).toEqual([
    '06:00',
    '13:45',
    '07:30',
    '01:00',
    '02:00',
    '',
  ]);
  expect([toDayDesc(new Date(2026, 4, 4)), toDayDesc('2026-05-04')]).toEqual(['lundi le 04', 'lundi le 04']);
  expect([writeDay(new Date(2026, 6, 1)), writeDay(new Date(2026, 6, 21))]).toEqual([
    '1er juillet',
    '21 juillet',
  ]);
  expect(writeAmount(1234.5)).toBe('1\u00a0234,50\u00a0$');
});
