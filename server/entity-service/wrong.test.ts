import assert from 'node:assert/strict';
import { test } from 'node:test';
import { categorieDocument } from '#domain/entities/codes';
import { backend, signIn } from '../testing.ts';
import { day } from '../time.ts';
import type { SavedRow } from '../visitor.ts';

const db = backend.databases.cpe;
const direction = await signIn('direction');

interface Refused {
  readonly EntityErrors?: readonly { readonly PropertyName: string; readonly ErrorMessage: string }[];
}
/** The fields that keep a bundle from being saved. */
const wrongIn = (...rows: SavedRow[]): Promise<string[]> =>
  direction.save(...rows).then(
    () => [],
    ({ EntityErrors = [] }: Refused) => EntityErrors.map(({ PropertyName }) => PropertyName),
  );
const change = <T extends object>(type: string, id: number | null, values: T, before: Partial<T>): SavedRow =>
  [type, 'Modified', { id, ...values }, before] as SavedRow;

test('who sends by hand what the applications would not send is refused, with every field', async () => {
  const group = { id: -1, description: ' ', age_min: 5, age_max: 3, ratio: 1000 };
  assert.deepEqual(await wrongIn(['groupe_age', 'Added', group]), [
    'description',
    'age_min',
    'age_max',
    'ratio',
  ]);
  assert.equal(db.one('groupe_age', { ratio: 1000 }), undefined);
});

test('a name that fills a page, a text that fills a book and a photo as a camera takes it are refused with a word', async () => {
  const { id, nom, usager } = db.all('personne', { personne_type_id: -1 })[0]!;
  const photo = { id: 'lourde', personne_id: id, categorie_id: categorieDocument.photo };
  for (const [row, refusal] of [
    [['personne', 'Modified', { id, nom: 'é'.repeat(256) }, { nom }], /maximum de 255 caractères/],
    [
      ['personne', 'Modified', { id, couleur_photo: '#'.repeat(2_000_001) }, { couleur_photo: null }],
      /trop long/,
    ],
    [['personne', 'Modified', { id, usager: `x@${'.'.repeat(400_000)} ` }, { usager }], /maximum de 255/],
    [['documents', 'Added', { ...photo, file: 'a'.repeat(1_000_000) }], /dépasse 500 ko/],
  ] as const)
    await assert.rejects(direction.save(row), { Message: refusal });
});

test('two people each change one of two ages: the second is shown the one that does not fit hers', async () => {
  const group = { description: 'Trottineurs', age_min: 18, age_max: 36, ratio: 8 };
  const { id } = db.save('groupe_age', group);
  db.save('groupe_age', { id, description: 'Trotteurs', age_min: 30 });
  // Applications send the whole row, and tell what they have changed in it.
  const hers = { ...group, age_max: 24 };
  await assert.rejects(direction.save(change('groupe_age', id, hers, { age_max: 36 })), {
    EntityErrors: [
      {
        ErrorName: 'changed',
        EntityTypeName: 'TolvanexAppWeb.groupe_age',
        KeyValues: [id],
        PropertyName: 'age_min',
        ErrorMessage: "Quelqu'un d'autre vient de modifier cette valeur.",
        Custom: { stored: 30 },
      },
    ],
  });
  const chosen = change('groupe_age', id, hers, { age_max: 36, age_min: 30 });
  assert.deepEqual(await wrongIn(chosen), []);
  const { description, age_min, age_max } = db.one('groupe_age', { id })!;
  assert.deepEqual([description, age_min, age_max], ['Trotteurs', 18, 24]);
});

test('what was incomplete before may stay so', async () => {
  const { id } = db.save('groupe_age', { age_min: 18, age_max: 36 });
  assert.deepEqual(await wrongIn(change('groupe_age', id, { age_max: 48 }, { age_max: 36 })), []);
});

test('a text that is older than its limit is left alone, and goes with its row', async () => {
  const note = 'Belle journée. '.repeat(150_000);
  const { id: personne_id } = db.all('personne', { personne_type_id: -1 })[0]!;
  const { id } = db.save('journal', { personne_id, note });
  // Nothing tells which field has changed.
  await direction.save(['journal', 'Modified', { id, personne_id, note, humeur: 2 }]);
  await direction.save(['journal', 'Deleted', { id, personne_id, note }]);
  assert.equal(db.one('journal', { id }), undefined);
});

test('two people plan surveys of one period: those of one day at once are refused', async () => {
  const { id: horaire_periode_id } = db.save('horaire_periode', {
    date_debut: day(1),
    date_fin_periode: day(60),
  });
  const survey = (first: number, last: number): SavedRow => [
    'horaire_sondage',
    'Added',
    {
      id: -1,
      horaire_periode_id,
      type: 1,
      description: 'Relâche',
      dateDebut: day(first),
      dateFin: day(last),
      debut_inscription: day(1),
      fin_inscription: day(2),
    },
  ];
  assert.deepEqual(await wrongIn(survey(10, 14)), []);
  assert.deepEqual(await wrongIn(survey(14, 16)), ['dateDebut']);
  assert.deepEqual(await wrongIn(survey(15, 22)), ['dateFin']);
  assert.deepEqual(await wrongIn(survey(15, 21)), []);
});
