/*
 * Builds small rows by hand to pin down how the home daycares are sorted and narrowed, and on
 * which side of midnight a coming visit falls.
 */
import type { Entity } from '#domain/entities/index';
import { isWithin, milieuxOf } from './selection.ts';

/**
 * The cast lets a row carry just the fields these checks need; a null name gives a row without a
 * daycare.
 */
const milieu = (nom: string | null, prochaine_visite: Date | null = null, agente_ped_id = 'moi') =>
  ({
    milieu_familial: nom === null ? null : { nom, agente_ped_id },
    prochaine_visite,
  }) as Entity<'offline_param_mf'>;
const names = (lines: readonly Entity<'offline_param_mf'>[]) =>
  lines.map((line) => line.milieu_familial!.nom);

test('home daycares stand by their next visit, then by name; search and agent narrow them', () => {
  const [monday, tuesday] = [new Date(2026, 2, 2, 9), new Date(2026, 2, 3, 9)];
  const lines = [
    milieu('Zoé'),
    milieu('Élise', tuesday),
    milieu('Anne'),
    milieu('Brigitte', tuesday, 'autre'),
    milieu('Yolande', monday),
    milieu(null, monday),
  ];
  // Brigitte and Élise share a visit, so the name decides; Anne and Zoé have none and sort last.
  // The row without a daycare is dropped despite its visit.
  expect(names(milieuxOf(lines, '', null))).toEqual(['Yolande', 'Brigitte', 'Élise', 'Anne', 'Zoé']);
  expect(names(milieuxOf(lines, 'e', 'moi'))).toEqual(['Yolande', 'Élise', 'Anne', 'Zoé']);
  expect(names(milieuxOf(lines, 'elise', 'moi'))).toEqual(['Élise']);
});

/** In the evening the day in Greenwich is already the next one. */
const evening = new Date(2026, 0, 10, 21);
// With one day, the limit is midnight at the start of 11 January, and that instant itself is
// already outside.
test.each([
  ['missed yesterday', new Date(2026, 0, 9), 1, true],
  ['later this evening', new Date(2026, 0, 10, 23, 59), 1, true],
  ['tomorrow, the whole day', new Date(2026, 0, 11), 1, false],
  ['tomorrow, the whole day', new Date(2026, 0, 11), 2, true],
  ['in a week', new Date(2026, 0, 17), 7, false],
  ['without a visit', null, 7, false],
])('a visit %s within %s day(s)', (_, prochaine_visite, days, expected) => {
  expect(isWithin({ prochaine_visite }, days, evening)).toBe(expected);
});
