import type { Tranche } from '#domain/rules/analysePresences';
import { graphique, ratioDe, tranchesEntre, type Vue } from './tranches.ts';

const tranche = (more: Partial<Tranche> = {}): Tranche => ({
  Time: 480,
  TimeDesc: '08:00',
  Presence: 16,
  Requise: 2,
  EducatricePresence: 2,
  EducatricePresenceBase: 3,
  ...more,
});
const vue = (more: Partial<Vue> = {}): Vue => ({
  mode: 0,
  isRequises: false,
  sommaireRatio: 0,
  cible: 3,
  maintenant: '2026-03-04T12:00',
  ...more,
});
const enfants = { Id: 'S' };
const hier = { Date: '2026-03-03T00:00:00' };
const aujourdhui = { Date: '2026-03-04T00:00:00' };

test.each([
  ['more educators than required', {}, {}, 'surplus'],
  ['as many, by attendance', {}, { sommaireRatio: 1 }, 'ok'],
  ['too few', { Requise: 4 }, {}, 'manque'],
  ['by age groups nothing is compared', {}, { mode: 1 }, null],
  ['enough weeks were right', { NombreOk: 3 }, { mode: 3 }, 'ok'],
  [
    'too few rather than too many',
    { NombreOk: 2, TropEducatrice: 1, ManqueEducatrice: 1 },
    { mode: 3 },
    'manque',
  ],
  ['too many rather than too few', { TropEducatrice: 3, ManqueEducatrice: 1 }, { mode: 3 }, 'surplus'],
] as const)('educators against the law: %s', (_, given, more, expected) => {
  expect(ratioDe(tranche(given), hier, enfants, vue(more))).toBe(expected);
});

test('what is still to come is not judged, nor are the educators themselves', () => {
  expect(ratioDe(tranche({ TimeDesc: '11:45' }), aujourdhui, enfants, vue())).toBe('surplus');
  expect(ratioDe(tranche({ TimeDesc: '12:00' }), aujourdhui, enfants, vue())).toBeNull();
  expect(ratioDe(tranche(), hier, { Id: 'EDUC' }, vue())).toBeNull();
});

test('a day from 07:00 to 18:00 has 133 slots, or 45 quarters', () => {
  expect(tranchesEntre(420, 1080, 5)).toHaveLength(133);
  expect(tranchesEntre(420, 1080, 15)).toHaveLength(45);
});

test('the chart draws the quarters of the summary, each weekday on its own line', () => {
  const times = [480, 485, 495].map((Time) => tranche({ Time, Presence: Time }));
  const mardi = { ...hier, Day: 2, DayDesc: 'Mardi', GroupeAge: 0, Times: times };
  const groupe = { Id: 'S', Description: '', Order: 0, Days: [mardi] };
  const limits = { startMinutes: 480, endMinutes: 495 };
  const { labels, datasets } = graphique({ Regroupements: [groupe], ...limits })!.data;
  expect(labels).toEqual(['08:00', '08:15']);
  expect(datasets.map(({ data }) => data)).toEqual([[], [480, 495], [], [], [], [], []]);
  expect(graphique({ Regroupements: [], ...limits })).toBeNull();
});
