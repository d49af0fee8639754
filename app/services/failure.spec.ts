import { HttpFailure } from '#kit/http/http';
import { whyFailed } from './failure.ts';

test.each([
  [
    'a refusal with its reason',
    new HttpFailure(400, null, 'Ce modèle est utilisé'),
    ' : Ce modèle est utilisé.',
  ],
  ['no answer', new HttpFailure(0, null, 'Aucune réponse'), '. Essayez de nouveau.'],
  ['a fault of the server', new HttpFailure(500, null, 'Erreur'), '. Essayez de nouveau.'],
])('a second try is offered only where it can help: %s', (_, error, expected) =>
  expect(whyFailed("L'alerte n'a pas pu être enregistrée", error)).toBe(
    `L'alerte n'a pas pu être enregistrée${expected}`,
  ),
);
