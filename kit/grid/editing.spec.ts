import { signal } from '@angular/core';
import type { GridOptions } from './column.ts';
import { type GridEdit, GridEditing } from './editing.ts';

interface Row {
  personne: { nom: string | null };
}

function edit(options: Partial<GridOptions<Row>>) {
  const row: Row = { personne: { nom: 'Roy' } };
  const column = {
    field: 'personne.nom',
    title: 'Nom',
    check: (nom: unknown) => (nom ? null : 'Le nom est obligatoire.'),
  };
  const edits: GridEdit<Row>[] = [];
  const editing = new GridEditing<Row>(signal({ columns: [column], ...options }), (done) => edits.push(done));
  editing.start(column, row);
  return { row, column, editing, edits };
}

test('a new value goes onto its row when the cell is left; a refused one keeps the cell open', () => {
  const { row, editing, edits } = edit({});
  editing.change(null);
  expect([editing.finish(), editing.problem(), row.personne.nom]).toEqual([
    false,
    'Le nom est obligatoire.',
    'Roy',
  ]);
  editing.change('Côté');
  expect([editing.finish(), row.personne.nom, edits.length]).toEqual([true, 'Côté', 1]);
});

test('a batch that is given up takes along what its open cell refuses', () => {
  const { row, editing } = edit({ batch: true });
  editing.change(null);
  editing.finish();
  editing.discard();
  expect([editing.open(), row.personne.nom]).toEqual([null, 'Roy']);
});

test('in a batch new values show, but wait for the others', () => {
  const { row, column, editing, edits } = edit({ batch: true });
  editing.change('Côté');
  editing.finish();
  expect([editing.valueOf(column, row), row.personne.nom, edits.length]).toEqual(['Côté', 'Roy', 0]);
  editing.writeAll();
  expect([row.personne.nom, editing.pending().length]).toEqual(['Côté', 0]);
});
