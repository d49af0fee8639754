import assert from 'node:assert/strict';
import { test } from 'node:test';
import { weekdays } from '../domain/rules/cycle.ts';
import { day } from '../server/time.ts';
import { backend, signIn, until } from './app.ts';

const { cpe } = backend.databases;
const today = weekdays[new Date().getDay()]!;

test('a new child goes from the list to her card on the attendance screen', async () => {
  const direction = await signIn('direction');
  await direction.open('Liste', 'Enfant');
  await direction.tap('Ajouter');
  await direction.fill('Prénom', 'Zoé');
  await direction.fill('Nom', 'Bélanger-Roy');
  await direction.tap('Fréquentation');
  await direction.tap('Modifier les jours de la semaine 1');
  await direction.work.getByRole('dialog').getByLabel('Groupe').selectOption('Les Poussins');
  await direction.tap('OK');
  // Journeys run on weekends too.
  const row = direction.work.getByRole('group', { name: today, exact: true });
  await row.getByLabel('Code').selectOption('P');
  await direction.tap('Enregistrer');
  await direction.seesNo('OK');
  await direction.tap('Enregistrer');
  await until(() => !!cpe.one('personne', { nom: 'Bélanger-Roy', statut: 208 }));
  const zoe = cpe.one('personne', { nom: 'Bélanger-Roy' })!;
  const contrat = cpe.one('contrat', { personne_id: zoe.id })!;
  assert.equal(contrat.date_debut, day());
  await direction.tap('Retour');
  await direction.fill('Rechercher', 'belanger');
  await direction.tap('Zoé Bélanger-Roy');
  await direction.sees('Zoé Bélanger-Roy', 'Les Poussins');

  const educatrice = await signIn('educatrice');
  await educatrice.sees('Présence');
  await educatrice.sees('Zoé', 'Bélanger');
});
