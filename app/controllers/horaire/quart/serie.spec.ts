import { writeDate } from '#kit/fields/write';
import { joursSuivants, nouvelleSerie, type Serie } from './serie.ts';

const day = (date: string) => new Date(`${date}T00:00:00`);
const only = (...jours: string[]) =>
  Object.fromEntries(
    ['lundi', 'mardi', 'mercredi', 'jeudi', 'vendredi'].map((jour) => [jour, jours.includes(jour)]),
  );

test.each<[string, string, string, Partial<Serie>, string[]]>([
  ['a series of one day has no further one', '2026-01-05', '2026-01-05', {}, []],
  [
    'over a weekend, on which nobody is planned',
    '2026-01-08',
    '2026-01-14',
    {},
    ['2026-01-09', '2026-01-12', '2026-01-13', '2026-01-14'],
  ],
  [
    'Monday and Wednesday in rotation, across the end of the year, for six weeks',
    '2025-12-08',
    '2026-01-16',
    { ...only('lundi', 'mercredi'), rotation: true },
    [
      '2025-12-10',
      '2025-12-16',
      '2025-12-18',
      '2025-12-24',
      '2025-12-26',
      '2025-12-29',
      '2026-01-01',
      '2026-01-06',
      '2026-01-09',
      '2026-01-12',
      '2026-01-14',
    ],
  ],
])('%s', (_, first, fin, serie, expected) => {
  expect(joursSuivants({ ...nouvelleSerie(day(fin)), ...serie }, day(first)).map(writeDate)).toEqual(
    expected,
  );
});
