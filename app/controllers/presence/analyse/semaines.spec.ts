/*
 * Checks that the given week counts as one of the four.
 */
import { periodeDe } from './semainesModal.ts';

test('the week that is tapped is the last one that is compiled', () => {
  expect(periodeDe({ debut: '2024-03-25', fin: '2024-03-31' }, 4)).toEqual({
    dateDebut: '2024-03-04',
    dateFin: '2024-03-31',
  });
});
