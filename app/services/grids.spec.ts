import { TestBed } from '@angular/core/testing';
import { Grids, faceOf } from './grids.ts';

const device = (kind: 'phone' | 'browser') => {
  window.device = kind === 'phone' ? ({ database: {} } as never) : undefined;
};
afterEach(() => device('browser'));

test.each([
  ['a browser', 'browser', {}, ['excel', 'pdf', 'search']],
  ['the phone app', 'phone', {}, ['search']],
  ['the phone app without search', 'phone', { hideSearch: true }, []],
  ['a browser without search and PDF', 'browser', { hideSearch: true, hidePdf: true }, ['excel']],
  ['a hidden toolbar', 'browser', { hideToolbar: true }, []],
] as const)('toolbar in %s', (_, kind, hidden, expected) => {
  device(kind);
  expect(TestBed.inject(Grids).getGridOptions({ columns: [], ...hidden }).toolbar).toEqual(expected);
});

test('export files have a name and an ending', () => {
  const options = TestBed.inject(Grids).getGridOptions({ columns: [], excelFileName: 'Congés' });
  expect([options.excelFileName, options.pdfFileName]).toEqual(['Congés.xlsx', 'Liste.pdf']);
});

test('copies hold the values of paths, also of paths that break', () => {
  const records = [{ installation: { nom: 'Nord' } }, { installation: null }, { installation: 'texte' }];
  const rows = TestBed.inject(Grids).getGridData(records, ['installation.nom']);
  expect(rows.map((row) => row['installation_nom'])).toEqual(['Nord', null, undefined]);
});

test.each([
  ['the first photo that is there', { photo: 'a', documentPhoto_photo: 'b' }, { photo: 'a' }],
  ['the colour without its alpha', { couleur_photo: '#FF123456' }, { colour: '#123456' }],
  [
    'a person behind the row',
    { personne: { initial: 'LT', couleur_photo: '#FF7bd148' } },
    { initials: 'LT', colour: '#7bd148' },
  ],
])('an avatar takes %s', (_, row, expected) => expect(faceOf(row, true)).toMatchObject(expected));
