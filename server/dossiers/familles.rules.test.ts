import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend } from '../testing.ts';

test('a sent journal goes to both parents once, again when it is completed, and not to a grandmother', () => {
  const { cpe } = backend.databases;
  const person = (prenom: string, personne_type_id: number) =>
    cpe.save('personne', {
      prenom,
      nom: 'Roy',
      personne_type_id,
      statut: 208,
      usager: `${prenom}@roy.example`,
    }).id;
  const personne_id = person('zoe', -1);
  for (const [prenom, type] of [
    ['sophie', -106],
    ['karim', -107],
    ['jeanne', -111],
  ] as const)
    cpe.save('personne_lien', { personne_id, personne_liee_id: person(prenom, 1), type });

  const { id } = cpe.save('journal', { personne_id, note: 'Belle journée', fait: 0 });
  cpe.save('journal', { id, fait: 1 });
  cpe.save('journal', { id, responsable_id: 'remplacante', humeur: 0 });
  const told = () => backend.outbox.all('push').map(({ recipient }) => recipient);
  const parents = ['karim@roy.example', 'sophie@roy.example'];
  assert.deepEqual(told().sort(), parents);
  cpe.save('journal', { id, note: 'Belle journée. Il est tombé à 15 h.' });
  assert.deepEqual(told().slice(2).sort(), parents);
});
