import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn, until } from './app.ts';

const db = backend.databases.cpe;

test('a new badge board is given to its installation, and tells its subscribers when it falls silent', async () => {
  const direction = await signIn('direction');
  await direction.open('Présence');
  await direction.sees('Les Poussins');
  await direction.goTo('/tableau');
  await direction.tap("Ce tableau n'est pas encore associé");
  await direction.sees(/Des puces provenant d'un autre client/);
  await direction.tap('OK');
  const choose = (label: string, text: string) =>
    direction.work.getByRole('dialog').getByLabel(label, { exact: true }).selectOption(text);
  await choose('Installation', 'Installation de la Rivière');
  await choose('Nombre de tableaux', '3');
  await direction.fill('Emplacement', 'Vestiaire');

  // The server refuses: the dialog stays, with everything that was entered.
  const refuse = () =>
    direction.intercept(
      '**/SaveChanges',
      (save) => save.fulfill({ status: 400, json: { Message: 'Refusé' } }),
      1,
    );
  await refuse();
  await direction.tap('Enregistrer');
  await direction.tap('Associer');
  await direction.sees('Refusé');
  await direction.tap('OK');
  await direction.tap('Enregistrer');
  await direction.tap('Associer');
  await direction.sees('Vestiaire', 'Installation de la Rivière');
  const tableau = db.one('tableau', { description: 'Vestiaire' })!;
  const computer = db.one('bc_remote_access', { id: tableau.bc_remote_access_id })!;
  assert.deepEqual([tableau.tableau_count, computer.error_margin_presence, computer.bc_id], [3, 60, 1]);
  assert.equal(db.all('tableau_temporary_association', { tableau_id: tableau.id }).length, 0);

  const subscribe = direction.work
    .getByRole('row', { name: 'Vestiaire' })
    .getByRole('button', { name: 'Je veux les recevoir' });
  await refuse();
  await subscribe.click();
  await direction.sees('Refusé');
  await direction.tap('OK');
  await subscribe.click();
  await direction.sees('Vestiaire', 'Je ne veux plus les recevoir');
  const subscribed = () => db.all('tableau_personne', { tableau_id: tableau.id }).length;
  await until(() => subscribed() > 0);
  assert.equal(subscribed(), 1);
});
