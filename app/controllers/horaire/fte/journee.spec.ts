import { type Heures, dureeHeures, nouvellesHeures, pauseNonRemu, validate } from './journee.ts';

const at = (hours: number, minutes = 0) => new Date(2026, 0, 5, hours, minutes);
const heures = (debut: Date | null, fin: Date | null, pause = 0): Heures => ({
  id: 1,
  ...nouvellesHeures(debut, fin, pause),
});

test.each<[string, Heures, string | RegExp | null]>([
  ['a normal day', heures(at(8), at(16, 30), 0.5), null],
  ['an end before the start', heures(at(17), at(9)), /plus petite ou égale/],
  ['no end', heures(at(8), null), "L'heure de fin est manquante."],
  ['nothing between them', heures(at(9), at(9)), /temps de pause/],
  ['nothing between them, and time added', heures(at(9), at(9), -0.5), /supérieur à zéro/],
  ['a pause as long as the day', heures(at(8), at(16), 8), /temps de pause/],
  ['as much time added', heures(at(8), at(16), -8), null],
])('hours of a day: %s', (_, row, expected) => {
  if (expected) expect(validate(row)).toMatch(expected);
  else expect(validate(row)).toBeNull();
});

test('a pause keeps its sign on the way there and back', () => {
  const row = heures(at(8), at(16), -0.5);
  expect([row.pause, row.pausesign, pauseNonRemu(row), dureeHeures(row)]).toEqual(['PT0H30M', -1, -0.5, 510]);
});
