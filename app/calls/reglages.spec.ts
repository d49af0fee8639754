import { TestBed } from '@angular/core/testing';
import { alerte } from '#domain/entities/codes';
import { BatchService } from '../controllers/admin/batch/batchService.ts';
import { ConnexionService } from '../controllers/admin/connexion/connexionService.ts';
import { InspectionService } from '../controllers/admin/inspection/inspectionService.ts';
import { AlerteService } from '../controllers/admin/service/alerteService.ts';
import { CanauxService } from '../controllers/admin/sms/canaux.ts';
import { TableService } from '../controllers/admin/table/tableService.ts';
import { startBackend } from './backend.ts';

const { cpe, signIn } = await startBackend();

test('an alert is taken up, gets other words, is switched off and given up', async () => {
  await signIn('direction');
  const alertes = TestBed.inject(AlerteService);
  const id = alerte.proposerPlaces;
  cpe.remove('rappel_bc', { rappel_id: id });
  const isUsed = async () => (await alertes.get()).some(({ rappel_id }) => rappel_id === id);
  expect((await alertes.getAvailable()).map((one) => one.id)).toContain(id);
  await alertes.addDefault(id);
  expect(await isUsed()).toBe(true);
  const templates = await alertes.getTemplates(id);
  expect(await alertes.updateTemplates({ ...templates, template: 'Une place est libre.' }, templates)).toBe(
    true,
  );
  expect(cpe.one('rappel_bc', { rappel_id: id })!.template).toBe('Une place est libre.');
  for (const on of [false, true]) {
    await alertes.switch(id, on);
    expect((await alertes.switches()).get(id)).toBe(on);
  }
  await alertes.deactivate(id);
  expect(await isUsed()).toBe(false);
});

test.each(['ribambo', 'norvise'] as const)('absences are confirmed by %s too', async (canal) => {
  await signIn('direction');
  const canaux = TestBed.inject(CanauxService);
  for (const ConfirmationAbsence of [true, false]) {
    await canaux.update(canal, { ...(await canaux.get(canal))!, ConfirmationAbsence });
    expect(await canaux.get(canal)).toMatchObject({ ConfirmationAbsence });
  }
});

test('a template of reports is written, ordered, copied and deleted', async () => {
  await signIn('bureau');
  const inspection = TestBed.inject(InspectionService);
  const visites = async () =>
    (await inspection.getReports()).filter(({ description }) => description.startsWith('Printemps'));
  const { id } = (await inspection.saveReport({ id: 0, description: 'Printemps' }))!;
  await inspection.saveReport({ id, description: 'Printemps 2027' }, 'Printemps');
  const [modele] = await visites();
  const categorie = { id: 0, ordre: 1, description: 'Cour', details: [] };
  const { categories } = (await inspection.saveCategories(modele!, [categorie]))!;
  const categoryId = categories[0]!.id;
  const blank = { id: 0, name: '', answers: [] };
  const answers = ['Soleil', 'Pluie'].map((name) => ({ id: 0, name }));
  const choix = (await inspection.savePersonnalizedQuestion({ id: 0, name: 'Météo', answers }, blank))!;
  const detail = {
    id: 0,
    ordre: 1,
    code: '',
    description: '',
    type: 8,
    rapportVisiteChoixId: choix.id,
    includeNote: 0,
  };
  for (const description of ['Clôture', 'Ciel'])
    await inspection.saveDetail(
      { reportId: id, categoryId, detail, typesChoix: [] },
      { ...detail, description },
    );
  const questions = async () => (await visites())[0]!.categories[0]!.details;
  const [first, second] = await questions();
  await inspection.saveDetailOrders(id, categoryId, [
    { ...second!, ordre: 1 },
    { ...first!, ordre: 2 },
  ]);
  expect((await questions()).map(({ description }) => description)).toEqual(['Ciel', 'Clôture']);

  expect(await inspection.duplicateReport(id)).toBe(true);
  expect((await visites()).map((one) => one.categories[0]!.details.length)).toEqual([2, 2]);
  for (const one of await visites()) expect(await inspection.deleteReport(one.id)).toBe(true);
  expect(await inspection.deletePersonnalizedQuestion(choix.id)).toBe(true);
  expect(await visites()).toEqual([]);
});

test('what others name stays in its list', async () => {
  await signIn('direction');
  const tables = TestBed.inject(TableService);
  const { allergie_id } = cpe.all('allergie_personne')[0]!;
  const { id } = cpe.save('allergie', { description: 'Kiwi' });
  expect(await tables.canDelete('allergie', allergie_id!)).toBe(false);
  expect(await tables.canDelete('allergie', id!)).toBe(true);
});

test('a treatment takes archived children out of the replacements of groups', async () => {
  await signIn('direction');
  const batch = TestBed.inject(BatchService);
  const { id, personne_id } = cpe.all('groupe_remplacement')[0]!;
  cpe.save('personne', { id: personne_id, statut: 220 });
  for (const command of await batch.getAllBatchCommands()) await batch.executeCommand(command.id);
  expect(cpe.one('groupe_remplacement', { id })).toBeUndefined();
});

test('a place from which people sign in is closed, and opened again', async () => {
  await signIn('direction');
  const connexion = TestBed.inject(ConnexionService);
  const place = async () => {
    await connexion.getAllIpClient();
    return connexion.cachedData.ipClient()[0]!;
  };
  const { id } = await place();
  for (const allowed of [false, true]) {
    await connexion.updateIpClient([id], allowed);
    expect(await place()).toMatchObject({ id, allowed });
  }
});
