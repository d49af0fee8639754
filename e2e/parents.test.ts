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

/** Of next month. */
const the = (date: number) => day(date - 1, `${day(31, `${day().slice(0, 7)}-01`).slice(0, 7)}-01`);

test('a parent answers what the staff wrote on a holiday, and both notes stay', async () => {
  const date = the(15);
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

test('who announces an illness after the other parent has planned the day reads his note, and adds hers', async () => {
  // The survey of the demonstration, which asks for other codes, is never as far away.
  const known = { personne_id: lea.id, type: 0, start_time: the(28), horairecode_id: codeJour.vacances };
  const parent = await signIn('parent', phone);
  await parent.goTo(`/enfant/${lea.id}`);
  await parent.tap('Calendrier');
  await parent.tap('Mois suivant');
  await parent.tap(/^28 /);
  await parent.fill('Note', 'Gastro');
  const { id } = cpe.save('horaire', { ...known, note_employe: 'Chez papa' });
  await parent.tap(/Maladie/);
  await parent.sees(/Une note peut être ajoutée/);
  await parent.sees('Vacances');
  await parent.tap('Enregistrer');
  const note = () => cpe.one('horaire', { id })!.note_employe;
  await until(() => note() !== 'Chez papa');
  assert.equal(note(), 'Chez papa\nGastro');
});

test('a parent leaves a word about a child who is there already', async () => {
  const { id } = cpe.one('personne', { prenom: 'Alice', nom: 'Kim' })!;
  const mere = cpe.one('personne', { usager: 'parent@demo.example' })!;
  cpe.save('personne_lien', { personne_id: id, personne_liee_id: mere.id, type: -106 });
  cpe.save('presence_histo', { personne_id: id, start_time: day().replace('00:00', '00:05'), statut: 0 });
  const parent = await signIn('parent', phone);
  await parent.goTo(`/enfant/${id}`);
  await parent.tap('Calendrier');
  await parent.work.locator('[aria-current=date]').click();
  await parent.fill('Note du parent', 'Papi vient la chercher');
  await parent.tap('Enregistrer');
  const planned = () => cpe.one('horaire', { personne_id: id, start_time: day() });
  await until(() => !!planned());
  assert.equal(planned()!.note_employe, 'Papi vient la chercher');
});

test('while a survey runs, the staff takes back a code, not what the parent wrote beside it', async () => {
  const inscription = { debut_inscription: day(-1), fin_inscription: day(1) };
  cpe.save('horaire_sondage', { type: 2, dateDebut: the(17), dateFin: the(17), ...inscription });
  const code = { personne_id: lea.id, type: 0, start_time: the(17), horairecode_id: codeJour.vacances };
  const { id } = cpe.save('horaire', { ...code, note_employe: 'Antibiotique à midi' });
  const direction = await signIn('direction');
  await direction.goTo(`/enfant/${lea.id}`);
  await direction.sees('Historique');
  await direction.tap('Calendrier');
  await direction.tap('Mois suivant');
  await direction.work.getByRole('button', { name: /^17 / }).click();
  await direction.tap('Supprimer');
  await until(() => cpe.one('horaire', { id })?.horairecode_id !== codeJour.vacances);
  assert.equal(cpe.one('horaire', { id })?.note_employe, 'Antibiotique à midi');
});

test('a parent opens the journal once it has been sent', async () => {
  const parent = await signIn('parent', phone);
  await parent.tap(/Léa/);
  await parent.sees("Pas encore de journal aujourd'hui.");
  cpe.save('journal', { personne_id: lea.id, date_journal: day(), fait: 1, humeur: 4, note: 'Elle a <ri>.' });
  await parent.tap('Actualiser');
  await parent.tap(/Léa/);
  await parent.sees('Envoyé aux parents');
  await parent.sees('Humeur');
  await parent.seesNo('Sommeil');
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
