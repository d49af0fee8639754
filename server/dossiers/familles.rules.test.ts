import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';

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

  const { id } = cpe.save('journal', { personne_id, note: 'Belle journée dehors aujourdhui', fait: 0 });
  cpe.save('journal', { id, fait: 1 });
  cpe.save('journal', {
    id,
    responsable_id: 'remplacante',
    humeur: 0,
    note: "Belle journée, dehors, aujourd'hui!",
  });
  const told = () => backend.outbox.all('push').map(({ recipient }) => recipient);
  const parents = ['karim@roy.example', 'sophie@roy.example'];
  assert.deepEqual(told().sort(), parents);
  cpe.save('journal', { id, note: "Belle journée dehors aujourd'hui. Il est tombé à 15 h." });
  assert.deepEqual(told().slice(2).sort(), parents);
});

test('a journal that no parent can receive is not called sent, and can be sent once somebody has an address', async () => {
  const { cpe } = backend.databases;
  const direction = await signIn('direction');
  const { id: personne_id } = cpe.save('personne', { prenom: 'Maé', personne_type_id: -1, statut: 208 });
  const { id: parent } = cpe.save('personne', { personne_type_id: 1, statut: 208 });
  cpe.save('personne_lien', { personne_id, personne_liee_id: parent, type: -106 });
  const { id } = cpe.save('journal', { personne_id, fait: 0 });
  const send = async () => {
    type Answer = { Notices?: readonly string[]; Entities: readonly { fait: number }[] };
    const { Notices, Entities } = await direction.save<Answer>(['journal', 'Modified', { id, fait: 1 }]);
    return [Notices, Entities[0]!.fait];
  };
  const [notices, fait] = await send();
  assert.match(String(notices), /Aucun parent de Maé n'a d'adresse courriel/);
  assert.equal(fait, 0);
  cpe.save('personne', { id: parent, usager: 'mae.mere@roy.example' });
  assert.deepEqual(await send(), [undefined, 1]);
});
