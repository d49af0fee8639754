/*
 * Checks the bounds of a week, and which changes are kept for it and in what order.
 */
import { modificationsOf, semaineOf } from './historiqueModal.ts';

const zoe = { id: 'zoe', nom: 'Cyr', prenom: 'Zoé' };
const lea = { id: 'lea', nom: 'Cyr', prenom: 'Léa' };
const change = (personne_id: string, heure: Date) => ({ personne_id, heure });

test('a week shows the hours that were changed in it, by name', () => {
  // 4 March 2026 is a Wednesday, so its week runs from Sunday the 1st to Saturday the 7th.
  const semaine = semaineOf(new Date(2026, 2, 4, 10));
  expect(semaine).toEqual({ debut: new Date(2026, 2, 1), fin: new Date(2026, 2, 7, 23, 59, 59, 999) });
  const shown = [change('zoe', new Date(2026, 2, 7, 23)), change('lea', new Date(2026, 2, 1, 0, 0, 1))];
  // One falls on the next Sunday; the other is within the week but belongs to nobody in the list.
  const others = [change('lea', new Date(2026, 2, 8)), change('stranger', new Date(2026, 2, 3))];
  const rows = modificationsOf([zoe, lea] as never, [...shown, ...others] as never, semaine);
  expect(rows.map(({ personne }) => personne.prenom)).toEqual(['Léa', 'Zoé']);
});
