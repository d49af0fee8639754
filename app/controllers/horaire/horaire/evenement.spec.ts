import type { Horaire } from '../service/temps.ts';
import { evenementsDe } from './evenement.ts';

test.each([
  ['who replaces her comes', { ada: 0 }, 'ada', false],
  ['who replaces her is away too', { ada: 1 }, '', true],
  ['somebody else was found then', { ada: 1, bea: 0 }, 'bea', false],
])('an absence: %s', (_, remplacantes, remplace_par, to_replace) => {
  const row = (id: number, personne_id: string, type: number, horaire_id: number | null) => ({
    id,
    personne_id,
    personne: { nomcomplet: personne_id },
    type: 0,
    start_time: new Date(2026, 0, 5),
    horairecode: { type },
    horaire_id,
  });
  const others = Object.entries(remplacantes).map(([nom, type], i) => row(i + 2, nom, type, i + 1));
  const rows = [row(1, 'eva', 1, null), ...others] as unknown as Horaire[];
  expect(evenementsDe(rows, 'eva')).toMatchObject([{ remplace_par, to_replace }]);
});

test('nobody is sought for a holiday', () => {
  const horairecode = { type: 1, description: 'Férié' };
  const row = { id: 1, personne_id: 'eva', type: 0, start_time: new Date(2026, 0, 1), horairecode };
  expect(evenementsDe([row as unknown as Horaire], 'eva')[0]!.to_replace).toBe(false);
});
