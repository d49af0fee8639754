import type { Ft, Horaire } from '../service/temps.ts';
import { feuilleDe, readyToLock } from './feuille.ts';

const day = (date: string, time = '00:00') => new Date(`${date}T${time}:00`);
const periode = { start: day('2026-01-04'), end: day('2026-01-17') };
const travail = { code: 'TR', description: 'Travail', transfert_ft: true };
const ft = (date: string, values: object): Ft =>
  ({
    start_time: day(date),
    debut: day(date, '08:00'),
    fin: day(date, '16:30'),
    pause_non_remu: 0.5,
    statut: 1,
    type_ft: 0,
    horairecode: travail,
    ...values,
  }) as unknown as Ft;
const feuille = (fts: readonly Ft[], isManager = true, horaires: readonly Horaire[] = []) =>
  feuilleDe({ fts, horaires, puces: [] }, periode, isManager);

test('two weeks of seven days; a manager counts the official rows with a code, an employee her own', () => {
  const rows = [
    ft('2026-01-05', { approuve_cpe: true }),
    ft('2026-01-05', { type_ft: 1 }),
    ft('2026-01-12', { horairecode: null }),
    ft('2026-01-13', { type_ft: 1, horairecode: null }),
  ];
  const sheet = feuille(rows);
  expect(sheet.weeks.map(({ week, days }) => [week, days.length])).toEqual([
    ['2026-02', 7],
    ['2026-03', 7],
  ]);
  expect(sheet).toMatchObject({ total: 480, summary: [{ week: '2026-02', code: 'Travail', total: 480 }] });
  expect(sheet.weeks[1]!.days[1]).toMatchObject({ totalPresenceFt: 480, approuveCPE: false });
  expect(feuille(rows, false).total).toBe(960);
});

test('a removed row is in no sum, but waits for its approval like the others', () => {
  const removed = ft('2026-01-05', { type_ft: 1, statut: 0 });
  const own = ft('2026-01-05', { type_ft: 1, approuve_employe: true });
  const sheet = feuille([own, removed, ft('2026-01-05', { statut: 0 })], false);
  expect(sheet.total).toBe(480);
  expect(sheet.weeks[0]!.days[1]).toMatchObject({ totalPresenceHisto: 480, totalPresenceFt: 0 });
  expect(sheet.weeks[0]).toMatchObject({ ftEmployeStarted: true, ftEmployeApprouved: false });
  expect(readyToLock(sheet)).toBe(false);
  removed.approuve_employe = true;
  expect(readyToLock(feuille([removed], false))).toBe(true);
  expect(readyToLock(feuille([], false))).toBe(false);
});

test('weekends show when something stands on them', () => {
  expect(feuille([ft('2026-01-10', {})]).weeks.map(({ hasWeekend }) => hasWeekend)).toEqual([true, false]);
});
