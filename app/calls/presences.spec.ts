import { TestBed } from '@angular/core/testing';
import { droit, exportation } from '#domain/entities/codes';
import { plusDays } from '#domain/rules/cycle';
import { writeDate } from '#kit/fields/write';
import { today } from '#kit/timing/house';
import { getMonday } from '../common/dates.ts';
import { AnalyseService } from '../controllers/presence/analyse/analyseService.ts';
import { PresenceHistoEnfantService } from '../controllers/presence/historique/presenceHistoEnfantService.ts';
import { deplacements } from '../controllers/presence/mouvements/deplacements.ts';
import { Demandes } from '../controllers/presence/presence/demandes.ts';
import { Verifications } from '../controllers/presence/presence/verifications.ts';
import { AbsenceSms } from '../controllers/presence/saisie/absenceSms.ts';
import { SynchroServer } from '../services/synchroServer.ts';
import { ofScreen, startBackend } from './backend.ts';

const { cpe, outbox, signIn } = await startBackend();
const lundi = plusDays(getMonday(today()), -7);
const vendredi = plusDays(lundi, 4);
const lea = cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;

test('the office exports the presences of a week, and takes them back before they have left', async () => {
  const { id: personne_id } = cpe.one('personne', { usager: 'educatrice@demo.example' })!;
  cpe.remove('role_personne', { personne_id });
  cpe.save('role_personne', { personne_id, role_id: droit.bureau });
  await signIn('educatrice');
  const synchro = TestBed.inject(SynchroServer);
  const leaving = () => cpe.all('presence_histo', { imported: exportation.demandee }).length;
  const week = { selectedStart: lundi, selectedEnd: vendredi };
  await synchro.begin({ type: 'TransfertPresence', selection: [lea.id!], installations: [], ...week });
  const count = leaving();
  expect([count > 0, await synchro.count('TransfertPresence')]).toEqual([true, count]);
  await synchro.cancel('TransfertPresence');
  expect([leaving(), await synchro.count('TransfertPresence')]).toEqual([0, 0]);
});

test('days that are missing in the history of a child are filled in', async () => {
  cpe.remove('ferie', {});
  cpe.remove('presence_histo', { personne_id: lea.id });
  await signIn('direction');
  await TestBed.inject(PresenceHistoEnfantService).createPresenceMoyenne(lea.id!, lundi, vendredi);
  const days = cpe.all('presence_histo', { personne_id: lea.id }).map((row) => row.start_time!.slice(0, 10));
  expect(days.sort()).toEqual([0, 1, 2, 3, 4].map((offset) => writeDate(plusDays(lundi, offset))));
});

test('the weeks of an analysis are compiled, looked into and deleted; educators are declared by steps', async () => {
  await signIn('direction');
  const service = TestBed.inject(AnalyseService);
  const comptage = {
    modeInstallation: 0,
    modeGroupeAge: 0,
    intervalMinute: 15,
    debutRounding: 0,
    finRounding: 0,
  };
  const date = writeDate(lundi);
  await service.activateAnalyse({ ...(await service.getArchiveSettings())!, dateFin: date });
  const reglages = (await service.getArchiveSettings())!;
  const archive = await service.getArchive(reglages, comptage);
  const [premier] = archive.Regroupements[0]!.Days;
  expect(await service.getDetailArchive(premier!.Date, 600)).not.toEqual([]);
  await service.deleteAnalyse();
  expect((await service.getArchiveSettings())!.statut).toBe(-2);

  const steps = [
    { minute: 420, count: 1 },
    { minute: 600, count: 5 },
  ];
  await service.createEducatriceRequise({ steps, interval: 15, weekend: false, mode: 'MANUAL' });
  const [jour] = (await service.getAnalyse(writeDate(plusDays(lundi, 7)), 0, 0, comptage)).Regroupements[0]!
    .Days;
  const declared = (time: string) =>
    jour!.Times.find(({ TimeDesc }) => TimeDesc === time)!.EducatricePresenceBase;
  expect([declared('09:45'), declared('10:00')]).toEqual([1, 5]);
});

test('the parents of a child who has not come are asked whether that is right', async () => {
  cpe.remove('presence_histo', { personne_id: lea.id });
  await signIn('direction');
  const [verifications, , sms] = ofScreen(Verifications, Demandes, AbsenceSms);
  await verifications.load();
  const before = outbox.all('sms').length;
  await sms.send(lea as never);
  expect(outbox.all('sms')[before]?.content).toMatch(/^Léa Tremblay n'est pas encore/);
});

test('an earlier move names its group, also when that is closed since', async () => {
  const { id: mf_id } = cpe.save('milieu_familial', { nom: 'Les Finissants', statut: 220 });
  const date = `${writeDate(lundi)}T00:00:00`;
  cpe.save('presence_lieu', { personne_id: lea.id, mf_id, date, debut: date });
  const moves = await deplacements.load(await signIn('direction'), writeDate(lundi), writeDate(vendredi));
  expect(moves.find((move) => move.mf_id === mf_id)?.faits).toEqual(['Les Finissants']);
});
