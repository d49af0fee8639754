import { plusDays } from '#domain/rules/cycle';
import type { Ft } from '../service/temps.ts';
import { totauxPar, toutesLesLignes } from './lignesFte.ts';

const start = new Date('2026-01-04T00:00:00');
const days = Array.from({ length: 14 }, (_, index) => plusDays(start, index));
const installation = { nom: 'Les Érables' };
const fonction = { description: 'Éducatrice' };
const travail = { description: 'Travail', color: '#FF112233' };
const ft = (id: number, day: number, values: object = {}): Ft =>
  ({
    id,
    start_time: plusDays(start, day),
    debut: new Date('2026-01-05T08:00:00'),
    fin: new Date('2026-01-05T16:30:00'),
    pause_non_remu: 0.5,
    installation_id: 1,
    fonction_id: 2,
    horairecode_id: 3,
    installation,
    fonction,
    horairecode: travail,
    ...values,
  }) as unknown as Ft;
const ligne = { id: 7, line_order: 0, installation_id: 1, fonction_id: 2, horairecode_id: 3 };
const stored = { ...ligne, installation, fonction, horairecode: travail } as never;

test('hours stand once: on their line, or on one of their own where something is missing', () => {
  const loose = { installation_id: null, installation: null };
  const rows = [ft(1, 1, { note_employe: 'x' }), ft(2, 8), ft(3, 2, loose), ft(4, 9, loose), ft(5, 20)];
  const twin = { ...(stored as object), id: 8 } as never;
  const lignes = toutesLesLignes([stored, twin], days, rows, () => 1);
  expect(lignes.map(({ id, minutes, fteIds }) => [id, minutes, fteIds])).toEqual([
    [7, 960, [1, 2]],
    [-1, 960, [3, 4]],
  ]);
  expect(lignes[0]!.weeks.map((week) => week.length)).toEqual([7, 7]);
  expect(lignes[0]!.weeks[0]![1]).toMatchObject({ minutes: 480, note: true });
  expect(totauxPar(lignes, ({ installation_nom }) => installation_nom)).toEqual([
    { nom: 'Aucune installation', total: 960 },
    { nom: 'Les Érables', total: 960 },
  ]);
});
