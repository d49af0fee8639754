import { dureeDe } from './drugEditModal.ts';
import { type Documents, filtrer, imageDe, lignesDe } from './lignesDocuments.ts';
import { nonSignes } from './textes.ts';

const date = new Date(2024, 8, 1, 9);
const document = (id: number, signature: string | null = null) => ({
  enfant_document: { id, personne_id: `p${id}`, date, signature, personne: { nomcomplet: `Enfant ${id}` } },
});
const documents = (rows: unknown) => rows as Documents;

test('signatures show whatever way they were stored', () => {
  expect([null, 'iVBOR', 'data:image/jpeg;base64,/9j'].map(imageDe)).toEqual([
    undefined,
    'data:image/png;base64,iVBOR',
    'data:image/jpeg;base64,/9j',
  ]);
});

test('drugs: one unsigned makes the document unsigned, none makes it not required', () => {
  const lignes = lignesDe(
    7,
    documents({
      formulaires: [1, 2, 3].map((id) => ({ id, ...document(id) })),
      autorisations: [
        { enfant_document_id: 1, signature: 'x' },
        { enfant_document_id: 1, signature: 'x' },
        { enfant_document_id: 1, signature: null },
        { enfant_document_id: 2, signature: 'x' },
      ],
    }),
    [],
  );
  expect(lignes.map(({ etat, medicaments }) => [etat, medicaments])).toEqual([
    ['unsigned', '2 / 3 signé(s)'],
    ['signed', '1 / 1 signé(s)'],
    ['notrequired', ''],
  ]);
  expect(filtrer(lignes, 'unsigned').map(({ id }) => id)).toEqual([1]);
});

test('acetaminophen: the last weight of the day shows, and a date only beside initials', () => {
  const at = (hour: number) => new Date(2024, 8, 1, hour);
  const [first, second] = lignesDe(
    1,
    documents({
      formulaires: [1, 2].map((id) => ({ id, ...document(id, 'abc') })),
      poids: [
        { enfant_document_id: 1, date: at(9), poids: 14, signature: 'a' },
        { enfant_document_id: 1, date: at(15), poids: 15, signature: 'data:image/png;base64,b' },
        { enfant_document_id: 2, date: at(9), poids: 0, signature: null },
      ],
    }),
    [],
  );
  expect(first).toMatchObject({
    poids: '15 kg',
    initiales: 'data:image/png;base64,b',
    initialeLe: '2024-09-01 15:00',
    signature: 'data:image/png;base64,abc',
  });
  expect([second.poids, second.initialeLe]).toEqual([undefined, undefined]);
});

test('incidents say what has left for the parents and for the insurer', () => {
  const incidents = [1, 2].map((id) => ({ id, ...document(id), date, signature: null }));
  const sent = [{ id: 1, parent: 2, insurance: 1 }];
  const lignes = lignesDe(5, documents({ incidents }), sent);
  expect(lignes.map(({ parent, assurance }) => [parent, assurance])).toEqual([
    ['Envoyé', 'Envoi demandé'],
    ['Non envoyé', 'Non envoyé'],
  ]);
  expect([0, 1, 2].map(nonSignes)).toEqual([
    '',
    "Un rapport sélectionné n'a pas été signé par le parent.",
    "2 rapports sélectionnés n'ont pas été signés par les parents.",
  ]);
});

test.each([
  [date, date, false, 'Du 2024-09-01 au 2024-09-01'],
  [date, null, true, "Du 2024-09-01 jusqu'à la fin de fréquentation"],
  [date, date, true, ''],
  [null, date, false, ''],
])('the period of a drug: %s, %s, %s', (debut, fin, sansFin, text) =>
  expect(
    dureeDe({ autorisation_debut: debut, autorisation_fin: fin, autorisation_fin_frequentation: sansFin }),
  ).toBe(text),
);
