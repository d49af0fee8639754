import { declarationsOf } from './declarations.ts';

const declare = (personne_id: string, reponses: object = {}) => ({ personne_id, ...reponses }) as never;

test('one yes is enough to be careful, and the last declaration of a person holds', () => {
  const declarations = declarationsOf([
    declare('lea', { question_10: true }),
    declare('noe', { symptome: true }),
    declare('noe', { symptome: false }),
  ]);
  expect([...declarations]).toEqual([
    ['lea', 'notok'],
    ['noe', 'ok'],
  ]);
});
