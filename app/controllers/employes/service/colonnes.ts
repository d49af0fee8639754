import type { GridColumn } from '#kit/grid/column';
import { type EventRow, dateOf } from './dossierEvenements.ts';
import { rappelStatuts } from './rappel.ts';

/** How near a due date is; its cells hold `<app-rappel />`. */
export const delai = {
  title: 'Délai',
  width: 70,
  values: rappelStatuts,
  sortable: false,
  filterable: false,
} as const;

/** Phones show the columns without it. */
export const roomy = '(min-width: 768px)';

/** What every list of events shows. */
export const ofEvents = {
  date: { field: 'date', title: 'Date', width: 110, kind: 'date', value: ({ date }) => dateOf(date) },
  echeance: {
    field: 'rappelDate',
    title: 'Échéance',
    width: 110,
    kind: 'date',
    media: roomy,
    value: ({ rappelDate }) => dateOf(rappelDate),
  },
  delai: { field: 'rappelStatus', ...delai },
  sujet: { field: 'title', title: 'Sujet' },
} satisfies Record<string, GridColumn<EventRow>>;
