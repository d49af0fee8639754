import { typeDocument } from '#domain/entities/codes';
import type { GridColumn } from '#kit/grid/column';
import type { Ligne } from './lignesDocuments.ts';

type Colonne = GridColumn<Ligne>;

/** From this width on a list has all its columns; on narrower pages they stand under the name. */
const large: Readonly<Record<number, number>> = {
  [typeDocument.acetaminophene]: 1050,
  [typeDocument.incident]: 1300,
};

const signature = (exportable: Colonne['exportable']): Colonne => ({
  field: 'signature',
  title: 'Signature',
  width: 196,
  filterable: false,
  sortable: false,
  exportable,
});
const signeLe: Colonne = { field: 'signeLe', title: 'Signé le', width: 120 };

const propres: Readonly<Record<number, readonly Colonne[]>> = {
  [typeDocument.assiduite]: [signature('pdf'), signeLe],
  [typeDocument.incident]: [
    { field: 'date', title: 'Date', width: 140 },
    { field: 'incident', title: 'Incident', wraps: true },
    { field: 'parent', title: 'Parent', width: 130, filterable: 'multiple' },
    { field: 'assurance', title: 'Assurance', width: 130, filterable: 'multiple' },
    signature(false),
    signeLe,
  ],
  [typeDocument.acetaminophene]: [
    { field: 'poids', title: 'Poids', width: 200 },
    {
      field: 'initiales',
      title: 'Initiales',
      width: 196,
      filterable: false,
      sortable: false,
      exportable: false,
    },
    { field: 'initialeLe', title: 'Initialé le', width: 200 },
    signature(false),
    signeLe,
  ],
  [typeDocument.medicament]: [{ field: 'medicaments', title: 'Médicaments', width: 200 }],
};

export function colonnesDe(type: number): readonly Colonne[] {
  const width = large[type] ?? 701;
  const wide = `(min-width: ${width}px)`;
  return [
    {
      field: 'document',
      // Its heading is a template: the avatar stands before the first column with a title.
      title: ' ',
      width: 80,
      filterable: false,
      sortable: false,
      exportable: false,
    },
    { field: 'nom', title: 'Nom', media: wide },
    {
      field: 'resume',
      title: 'Nom',
      value: ({ nom }) => nom,
      media: `(max-width: ${width - 1}px)`,
      exportable: false,
    },
    ...(propres[type] ?? [signature(false), signeLe]).map((column) => ({ ...column, media: wide })),
  ];
}
