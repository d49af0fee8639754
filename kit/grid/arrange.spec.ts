import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { linesOf, sortLines } from './arrange.ts';
import { type GridColumn, type GridOptions, isExported, textOf, valueAt } from './column.ts';
import { type Filter, testOf } from './filter.ts';
import { injectGridTable } from './table.ts';

const day = (text: string) => new Date(`${text}T15:00`);

test.each([
  [
    'accents and capitals',
    'text',
    { operator: 'contains', value: 'emile' },
    ['Émile', 'ÉMILE T.'],
    ['Léa', null],
  ],
  ['the whole text', 'text', { operator: 'eq', value: 'lea' }, ['Léa'], ['Léa T.']],
  [
    'hours of a day',
    'date',
    { operator: 'eq', value: new Date(2026, 2, 5) },
    [day('2026-03-05')],
    [day('2026-03-06'), null],
  ],
  [
    'days from one on',
    'date',
    { operator: 'gte', value: new Date(2026, 2, 5) },
    [day('2026-03-05')],
    [day('2026-03-04'), null],
  ],
  ['numbers', 'number', { operator: 'lt', value: 2 }, [1.5, -3], [2, null]],
  ['times of day', 'time', { operator: 'gt', value: 'PT9H' }, ['PT10H'], ['PT9H', 'PT8H59M']],
  ['times before one', 'time', { operator: 'lt', value: 'PT9H' }, ['PT8H'], ['PT9H', null]],
  ['a choice whose key is a text', 'choice', { operator: 'eq', value: 208 }, ['208', 208], [209]],
  ['the other choices', 'choice', { operator: 'neq', value: 208 }, [209, null], [208]],
] as [string, never, Filter, unknown[], unknown[]][])(
  'filters compare %s',
  (_, kind, filter, passes, fails) => {
    const test = testOf(kind, filter);
    expect(passes.map(test)).not.toContain(false);
    expect(fails.map(test)).not.toContain(true);
  },
);

test('rows sort as in French, by number in texts, with the empty ones last either way', () => {
  const columns: GridColumn<{ nom: string | null; rang: number }>[] = [
    { field: 'nom', title: 'Nom' },
    { field: 'rang', title: 'Rang' },
  ];
  const rows = ['Zoé', 'Émile', null, 'groupe 10', 'Emma', 'groupe 9', ''].map((nom, rang) => ({
    nom,
    rang,
  }));
  const sorted = (desc: boolean) =>
    sortLines(linesOf(rows, { columns }), columns, [{ field: 'nom', desc }]).map(({ row }) => row.nom);
  expect(sorted(false)).toEqual(['Émile', 'Emma', 'groupe 9', 'groupe 10', 'Zoé', null, '']);
  expect(sorted(true)).toEqual(['Zoé', 'groupe 10', 'groupe 9', 'Emma', 'Émile', null, '']);
});

test.each([
  ['a column that shows', {}, true, [true, true]],
  ['one that a narrow window leaves out', { media: '(min-width: 600px)' }, false, [true, true]],
  ['the summary for narrow windows', { media: '(max-width: 599px)' }, false, [false, false]],
  ['one that only sorts', { hidden: true }, false, [false, false]],
  ['one for files alone', { hidden: true, exportable: true }, false, [true, true]],
  ['pictures', { exportable: 'pdf' }, true, [false, true]],
] as const)('files hold %s or not', (_, column, isShown, expected) =>
  expect(['a.xlsx', 'a.pdf'].map((name) => isExported(column, isShown, name))).toEqual(expected),
);

test('a search reads texts, not the pictures beside them', () => {
  const columns: GridColumn<{ nom: string; signature: string }>[] = [
    { field: 'nom', title: 'Nom' },
    { field: 'signature', title: 'Signature' },
  ];
  const rows = [{ nom: 'Léa', signature: 'data:image/png;base64,iVMeiORw0K' }];
  expect(linesOf(rows, { columns })[0].text).not.toContain('mei');
});

test("the user's order stays when a screen makes its options anew, until they ask for another", () => {
  const make = (field: string): GridOptions => ({
    columns: [{ field: 'nom', title: 'Nom' }],
    sort: { field },
  });
  const options = signal(make('nom'));
  const { sort } = TestBed.runInInjectionContext(() => injectGridTable(signal([]), options, signal(800)));
  const chosen = { field: 'nom', desc: true };
  sort.set(chosen);
  options.set(make('nom'));
  expect(sort()).toBe(chosen);
  options.set(make('rang'));
  expect(sort()).toEqual({ field: 'rang' });
});

test('rows stand in groups by a column that nobody sees, or that hides while it groups', () => {
  const options = signal<GridOptions<{ nom: string; groupe: string }>>({
    group: 'groupe',
    columns: [
      { field: 'nom', title: 'Nom' },
      { field: 'groupe', title: 'Groupe', hidden: true },
    ],
  });
  const rows = signal([
    { nom: 'Léa', groupe: 'Lapins' },
    { nom: 'Tom', groupe: 'Abeilles' },
    { nom: 'Zoé', groupe: 'Lapins' },
  ]);
  const grid = TestBed.runInInjectionContext(() => injectGridTable(rows, options, signal(800)));
  const groups = () =>
    grid.table.getGroupedRowModel().rows.map((row) => [row.groupingValue, row.subRows.length]);
  const shown = () => grid.heads().map(({ id }) => id);
  expect([groups(), shown()]).toEqual([
    [
      ['Abeilles', 1],
      ['Lapins', 2],
    ],
    ['nom'],
  ]);
  options.update(({ columns, group }) => ({
    group,
    columns: [columns[0]!, { ...columns[1]!, hidden: 'grouped' }],
  }));
  expect(shown()).toEqual(['nom']);
  grid.grouping.set([]);
  expect(shown()).toEqual(['nom', 'groupe']);
});

test('groups and filters go by what a column shows; two groups of one name stay two', () => {
  const options = signal<GridOptions<{ recue: Date; puce: string; homonyme: string }>>({
    group: 'recue',
    columns: [
      { field: 'recue', title: 'Reçue le' },
      { field: 'puce', title: 'Mois', format: (mois) => (mois === '2026-06' ? 'juin 2026' : 'mai 2026') },
      { field: 'homonyme', title: 'Groupe', format: () => 'Poupons' },
    ],
  });
  const rows = signal([
    { recue: day('2026-03-05'), puce: '2026-06', homonyme: 'a' },
    { recue: new Date(2026, 2, 5, 8), puce: '2026-05', homonyme: 'b' },
  ]);
  const { table, grouping } = TestBed.runInInjectionContext(() =>
    injectGridTable(rows, options, signal(800)),
  );
  const sizes = () => table.getGroupedRowModel().rows.map(({ subRows }) => subRows.length);
  expect(sizes()).toEqual([2]);
  table.getColumn('puce')!.setFilterValue({ operator: 'contains', value: 'juin' });
  expect(table.getFilteredRowModel().rows.length).toBe(1);
  table.getColumn('puce')!.setFilterValue(undefined);
  grouping.set(['homonyme']);
  TestBed.tick();
  expect(sizes()).toEqual([1, 1]);
});

test('rows that share a key stay two rows', () => {
  const lines = linesOf([{ id: 1 }, { id: 1 }, {}], { columns: [] });
  expect(new Set(lines.map(({ key }) => key)).size).toBe(3);
});

test.each([
  ['a missing step', { installation: null }, null],
  ['a text on the way', { installation: 'Nord' }, undefined],
  ['the value', { installation: { nom: 'Nord' } }, 'Nord'],
])('a path gives %s', (_, row, expected) => expect(valueAt(row, 'installation.nom')).toBe(expected));

test('values are shown as their readers write them', () => {
  const texts = [new Date(2026, 2, 5), 9.35, true, null].map((value) => textOf({}, value));
  expect(texts).toEqual(['2026-03-05', '9,35', 'Oui', '']);
  expect(textOf({ values: [{ value: 208, text: 'Actif' }] }, '208')).toBe('Actif');
});
