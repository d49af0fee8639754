import assert from 'node:assert/strict';
import { test } from 'node:test';
import { codeJour } from '#domain/entities/codes';
import { day } from '../server/time.ts';
import { backend, signIn, until } from './app.ts';

const { cpe } = backend.databases;
const phone = { width: 390, height: 844 };
const lea = cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;

test('an illness that a parent announces this morning shows on her child’s card', async () => {
  cpe.remove('ferie', { date_ferie: day() });
  const [educatrice, parent] = await Promise.all([signIn('educatrice'), signIn('parent', phone)]);
  await educatrice.open('Présence');
  await educatrice.sees('Léa Tremblay', 'Attendue');
  await parent.goTo(`/enfant/${lea.id}`);
  await parent.tap('Calendrier');
  await parent.tap(new RegExp(`^${Number(day().slice(8, 10))}(er)? |^${day().slice(8, 10)}`));
  await parent.fill('Note', 'Gastro cette nuit');
  await parent.tap(/Maladie/);
  await parent.sees('Enregistrement effectué');
  await educatrice.sees('Léa Tremblay', 'Maladie');
});

test('a parent answers what the staff wrote on a holiday, and both notes stay', async () => {
  // In the middle of next month.
  const date = day(14, `${day(31, `${day().slice(0, 7)}-01`).slice(0, 7)}-01`);
  const ferie = { personne_id: lea.id, type: 0, start_time: date, horairecode_id: codeJour.ferie };
  const { id } = cpe.save('horaire', { ...ferie, description: 'Prenez son maillot' });
  const parent = await signIn('parent', phone);
  await parent.goTo(`/enfant/${lea.id}`);
  await parent.tap('Calendrier');
  await parent.tap('Mois suivant');
  await parent.tap(/^15 /);
  await parent.sees('Prenez son maillot');
  await parent.fill('Note du parent', 'Merci');
  await parent.tap('Enregistrer');
  await until(() => !!cpe.one('horaire', { id })!.note_employe);
  const { description, note_employe } = cpe.one('horaire', { id })!;
  assert.deepEqual([description, note_employe], ['Prenez son maillot', 'Merci']);
});

test('a parent opens the journal once it has been sent', async () => {
  const parent = await signIn('parent', phone);
  await parent.tap(/Léa/);
  await parent.sees("Pas encore de journal aujourd'hui.");
  cpe.save('journal', { personne_id: lea.id, date_journal: day(), fait: 1, humeur: 4, note: 'Elle a <ri>.' });
  await parent.tap('Actualiser');
  await parent.tap(/Léa/);
  await parent.sees('Envoyé aux parents');
});

test('a page left open since before the last day of a survey tells that the answer came too late', async () => {
  const parent = await signIn('parent', phone);
  await parent.goTo(`/enfant/${lea.id}`);
  await parent.tap('Calendrier');
  await parent.sees("J'ai terminé");
  for (const { id } of cpe.all('horaire_sondage'))
    cpe.save('horaire_sondage', { id, fin_inscription: day(-1) });
  await parent.tap("J'ai terminé");
  await parent.tap('Confirmer');
  await parent.sees('Ce sondage est terminé');
});
