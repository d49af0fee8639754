import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  cleRapport,
  parCategorie,
  reponseLisible,
  reponsesInitiales,
  resumeRapports,
  type Question,
} from './rapports.ts';

const question = (id: number, more: Partial<Question> = {}): Question => ({
  id,
  code: `A${id}`,
  description: `Question ${id}`,
  ordre: id,
  type: 1,
  include_note: 1,
  rapport_visite_categorie: { ordre: 2, description: 'Sécurité' },
  ...more,
});

for (const [what, questions, expected] of [
  ['a question begins without an answer', [question(1)], [[1, '']]],
  ['yes or no begins with no', [question(1, { type: 2 })], [[1, 'Non']]],
  [
    'a question that stands twice is asked once',
    [question(1), question(2), question(1)],
    [
      [1, ''],
      [2, ''],
    ],
  ],
  ['a question without a category is not asked', [question(1, { rapport_visite_categorie: null })], []],
] as const) {
  test(`new report: ${what}`, () => {
    const answers = reponsesInitiales(questions);
    assert.deepEqual(
      answers.map((one) => [one.rapport_visite_detail_id, one.text_value]),
      expected,
    );
  });
}

test('an answer keeps the wording and the place of its question', () => {
  assert.deepEqual(reponsesInitiales([question(7)])[0], {
    rapport_visite_detail_id: 7,
    categorie_ordre: 2,
    categorie_description: 'Sécurité',
    detail_code: 'A7',
    detail_description: 'Question 7',
    detail_ordre: 7,
    detail_type: 1,
    detail_include_note: 1,
    text_value: '',
  });
});

test('keys: the digits of the time follow a home daycare, and are added to an installation', () => {
  assert.equal(cleRapport({ mf_id: '12' }, 1_700_000_000_000), '121700000000000');
  assert.equal(cleRapport({ installation_id: 12 }, 1_700_000_000_000), '1700000000012');
});

const [mars, avril] = [new Date(2026, 2, 1), new Date(2026, 3, 1)];
for (const [what, resultats, expected] of [
  [
    'the newest names the date',
    [
      [0, mars],
      [null, avril],
    ],
    { compte: 2, date: avril },
  ],
  [
    'archived ones do not count',
    [
      [0, mars],
      [1, avril],
    ],
    { compte: 1, date: mars },
  ],
  ['without an active one the date stays', [[1, mars]], { compte: 0 }],
] as const) {
  test(`summary of the reports: ${what}`, () => {
    const rows = resultats.map(([archived, date_rapport]) => ({ archived, date_rapport }));
    assert.deepEqual(resumeRapports(rows), expected);
  });
}

test('answers stand by category: those of one name are one, where its first answer says', () => {
  const reponse = (categorie_description: string, categorie_ordre: number, detail_ordre: number) => ({
    categorie_description,
    categorie_ordre,
    detail_ordre,
  });
  const rows = [
    reponse('Repas', 3, 2),
    reponse('Lieux', 1, 1),
    reponse('Repas', 0, 1),
    reponse('Santé', 3, 1),
  ];
  assert.deepEqual(
    parCategorie(rows).map(({ description, reponses }) => [description, reponses.map((r) => r.detail_ordre)]),
    [
      ['Lieux', [1]],
      ['Repas', [1, 2]],
      ['Santé', [1]],
    ],
  );
});

test('answers are read as people write them', () => {
  const read = [
    reponseLisible('true'),
    reponseLisible(''),
    reponseLisible('4.5', 4),
    reponseLisible('Art. 4.5', 0),
  ];
  assert.deepEqual(read, ['Oui', 'Non-validé', '4,5', 'Art. 4.5']);
});
