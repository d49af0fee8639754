import { TestBed } from '@angular/core/testing';
import { codeJour, exportation, typeFt } from '#domain/entities/codes';
import { plusDays } from '#domain/rules/cycle';
import { readDate } from '#kit/fields/read';
import { writeDate } from '#kit/fields/write';
import { today } from '#kit/timing/house';
import { getMonday } from '../common/dates.ts';
import { HoraireEnfantService } from '../controllers/enfants/horaire/horaireEnfantService.ts';
import { Actions } from '../controllers/horaire/ft/actions.ts';
import { type Dossier, Gestion } from '../controllers/horaire/ft/gestion.ts';
import { FtService } from '../controllers/horaire/service/ftService.ts';
import { SynchroServer } from '../services/synchroServer.ts';
import { ofScreen, startBackend } from './backend.ts';

const { cpe, signIn } = await startBackend();

test('a timesheet is filled with presences, exported, taken back, and given back to its employee', async () => {
  const personne_id = cpe.one('personne', { usager: 'educatrice@demo.example' })!.id!;
  const horaireCodeId = cpe.one('horairecode', { code: 'TR' })!.id;
  // Far from the demonstration's timesheets.
  const date = '2041-01-08';
  const times = { start_time: `${date}T07:58:00`, end_time: `${date}T16:05:00` };
  cpe.save('presence_histo', { personne_id, installation_id: 100, statut: 0, ...times });
  const rows = (type_ft: number) =>
    cpe.all('presence_ft', { personne_id, type_ft, start_time: `${date}T00:00:00` });
  await signIn('educatrice');
  const periode = { start: plusDays(readDate(date)!, -2), end: plusDays(readDate(date)!, 2) };
  const codes = { fonctionId: null, horaireCodeId };
  await TestBed.inject(FtService).copyPresences(personne_id, codes, periode);
  expect(rows(typeFt.employe)).toMatchObject([{ debut: times.start_time, horairecode_id: horaireCodeId }]);
  const official = { id: null, type_ft: typeFt.officielle, approuve_cpe: true };
  cpe.save('presence_ft', { ...rows(typeFt.employe)[0]!, ...official });

  await signIn('direction');
  const [gestion, actions] = ofScreen(Gestion, Actions);
  gestion.date.set(readDate(date)!);
  const dossier = { id: personne_id } as Dossier;
  const synchro = TestBed.inject(SynchroServer);
  const state = async () => [rows(typeFt.officielle)[0]?.export, await synchro.count('TransfertFt')];
  const { start: selectedStart, end: selectedEnd } = gestion.periode();
  const begin = () =>
    synchro.begin({ type: 'TransfertFt', selection: [personne_id], selectedStart, selectedEnd });
  await begin();
  expect(await state()).toEqual([exportation.demandee, 1]);
  await synchro.cancel('TransfertFt');
  expect(await state()).toEqual([exportation.non, 0]);
  await begin();
  await actions.cancelTransfert([dossier]);
  expect(await state()).toEqual([exportation.non, 0]);
  await actions.unlockFt(dossier);
  expect([rows(typeFt.officielle), rows(typeFt.employe).length]).toEqual([[], 1]);
});

test('a vacation of a child is planned beyond the days that are shown, and taken back', async () => {
  cpe.remove('ferie', {});
  const datacontext = await signIn('direction');
  await Promise.all([datacontext.personne.getAll(), datacontext.horairecode.getAll()]);
  const service = TestBed.inject(HoraireEnfantService);
  const lundi = plusDays(getMonday(today()), 28);
  const [debut, vendredi, fin] = [0, 4, 11].map((offset) => writeDate(plusDays(lundi, offset)));
  const { id } = cpe.one('personne', { prenom: 'Alice', nom: 'Kim' })!;
  const change = async () => {
    const lignes = await service.getLignes({ debut: debut!, fin: vendredi! }, new Map());
    const enfant = service.getCalendarData(lignes).find((ligne) => ligne.id === id)!;
    const { jours } = enfant;
    return { enfant, code: 'V', jour: jours[0]!, jours, fin: fin!, note: 'À Gaspé' };
  };
  const planned = () => cpe.all('horaire', { personne_id: id, description: 'À Gaspé' });
  expect(await service.save(await change())).toBe(true);
  expect(planned()[0]).toMatchObject({ start_time: `${debut}T00:00:00`, horairecode_id: codeJour.vacances });
  expect(planned().at(-1)!.start_time).toBe(`${fin}T00:00:00`);
  expect(await service.deleteHoraire(await change())).toBe(true);
  expect(planned()).toEqual([]);
});
