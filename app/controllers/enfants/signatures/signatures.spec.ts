import { anneesScolaires } from '#domain/rules/anneeScolaire';
import { finAuPlusTard } from '#domain/rules/periodeFiches';
import { writeDate } from '#kit/fields/write';
import { finPour, limitesDe, problemeDe } from './periode.ts';
import { listeDe, resumesPeriodes } from './tableaux.ts';

const day = (text: string) => new Date(`${text}T00:00`);
const [annee] = anneesScolaires(day('2024-10-01'));
const periode = (date_debut: string, date_fin: string) => ({ id: 1, date_debut, date_fin });

test.each([
  ['a Sunday', '2024-09-01', '2024-10-12'],
  ['a Monday', '2024-09-02', '2024-10-12'],
  ['a Saturday', '2024-09-07', '2024-10-12'],
])('the last end of a period that begins on %s', (_, debut, fin) =>
  expect(writeDate(finAuPlusTard(day(debut)))).toBe(fin),
);

test('a new period follows the last one; without any, its beginning is open from August on', () => {
  const next = limitesDe(annee, periode('2024-09-01T00:00:00', '2024-10-12T00:00:00'));
  expect([next.min, next.debut!].map(writeDate)).toEqual(['2024-10-13', '2024-10-13']);
  const first = limitesDe(annee, undefined);
  expect([writeDate(first.min), writeDate(first.max), first.debut]).toEqual([
    '2024-08-01',
    '2025-09-30',
    null,
  ]);
  const late = limitesDe(annee, periode('2026-11-01T00:00:00', '2026-12-12T00:00:00'));
  expect(problemeDe(late.debut, late.debut, late)).toBeNull();
});

test.each([
  ['one day', '2024-09-02', '2024-09-02', null],
  ['an end before the beginning', '2024-09-02', '2024-09-01', /plus petite que la date de fin/],
  ['more than six weeks', '2024-09-02', '2024-10-13', /6 semaines/],
  ['a beginning before August', '2024-07-31', '2024-08-05', /2024-08-01/],
])('the dates of a period: %s', (_, debut, fin, problem) => {
  const found = problemeDe(day(debut), day(fin), limitesDe(annee, undefined));
  if (problem) expect(found).toMatch(problem);
  else expect(found).toBeNull();
});

test('an end that still fits a new beginning stays; another one becomes the next day', () => {
  const limites = limitesDe(annee, undefined);
  expect(finPour(day('2024-09-03'), day('2024-09-20'), limites)).toEqual(day('2024-09-20'));
  expect(finPour(day('2024-09-03'), null, limites)).toEqual(day('2024-09-04'));
});

test('a period over the summer stands in both school years; only the latest can be deleted', () => {
  const periodes = [periode('2024-08-19T00:00:00', '2024-09-14T00:00:00')];
  const summary = {
    enfant_document_type_id: 4,
    debut: '2024-08-19T00:00:00',
    signed: 3,
    not_signed: 2,
    not_required: 0,
  };
  for (const year of [annee, anneesScolaires(day('2024-08-20'))[0]]) {
    const [resume] = resumesPeriodes(4, periodes, year, () => summary);
    expect(resume).toMatchObject({ description: '2024-08-19 au 2024-09-14', signed: 3, notSigned: 2 });
    expect(listeDe(resume, 'notSigned', 208, periodes[0])).toMatchObject({
      filter: 'unsigned',
      canDelete: true,
    });
    expect(listeDe(resume, 'description', 208, periode('2024-09-15', '2024-10-12')).canDelete).toBe(false);
  }
});
