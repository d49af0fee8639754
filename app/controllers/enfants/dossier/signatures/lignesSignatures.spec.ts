import { documentsOf, echeanceOf, fichesOf, incidentsOf } from './lignesSignatures.ts';

const at = (text: string | null) => (text ? new Date(`2024-${text}T00:00`) : null);

test.each([
  ['04-01', '06-30', false, '2024-06-30'],
  ['04-01', null, true, 'Fin de fréquentation'],
  [null, '06-30', false, ''],
])('from %s to %s', (debut, fin, autorisation_fin_frequentation, expected) =>
  expect(
    echeanceOf({ autorisation_debut: at(debut), autorisation_fin: at(fin), autorisation_fin_frequentation }),
  ).toBe(expected),
);

test('each list shows its own kinds of documents, in its order', () => {
  const titles: Record<number, string> = { 2: 'Insectifuge', 3: 'Crème solaire', 4: 'Fiche', 6: 'Photos' };
  const titleOf = (type: number | null) => titles[type ?? 0] ?? '?';
  const details = [1, 2, 3, 4, 5, 6, 7].map((type) => ({
    id: type,
    enfant_document: { id: type, enfant_document_type_id: type, date: at('05-01'), signature: null },
  }));
  expect(documentsOf(details as never, titleOf).map(({ titre }) => titre)).toEqual([
    'Crème solaire',
    'Insectifuge',
    'Photos',
  ]);
  const fiche = (id: number, date_debut: string, date_fin: string | null) => ({
    id,
    date_debut: at(date_debut),
    date_fin: at(date_fin),
    date_signature: null,
  });
  const fiches = [fiche(1, '08-01', '08-31'), fiche(2, '09-01', '09-30'), fiche(3, '10-01', null)];
  expect(fichesOf(fiches as never, titleOf).map(({ titre }) => titre)).toEqual([
    'Fiche',
    '2024-09-01 au 2024-09-30',
    '2024-08-01 au 2024-08-31',
  ]);
  const incidents = ['03-01', '04-01'].map((date, id) => ({ id, date: at(date), date_signature: null }));
  expect(incidentsOf(incidents as never).map(({ moment }) => moment)).toEqual([
    '2024-04-01 00:00',
    '2024-03-01 00:00',
  ]);
});
