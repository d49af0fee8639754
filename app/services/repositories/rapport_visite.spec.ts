import { TestBed } from '@angular/core/testing';
import type { Datacontext } from '../datacontext.ts';
import { Security } from '../security.ts';
import { TestDevice, TestServer, startApplication } from '../testing.ts';

let server: TestServer;
let datacontext: Datacontext;
beforeEach(async () => {
  new TestDevice();
  server = new TestServer();
  server.rows['rapport_visite'] = [{ id: 1, description: 'Conformité' }];
  server.rows['rapport_visite_categorie'] = [{ id: 2, rapport_visite_id: 1, ordre: 1, description: 'Lieux' }];
  server.rows['rapport_visite_detail'] = [
    { id: 3, rapport_visite_id: 1, rapport_visite_categorie_id: 2, type: 5, description: 'Issues dégagées' },
  ];
  server.rows['rapport_visite_resultat'] = [
    { id: 'ancien', mf_id: 'm', date_rapport: '2026-01-05T10:00:00' },
    { id: 'archive', mf_id: 'm', date_rapport: '2026-01-06T10:00:00', archived: 1 },
  ];
  datacontext = await startApplication();
  vi.spyOn(TestBed.inject(Security), 'getUserId').mockReturnValue('u');
  const { rapport_visite } = datacontext;
  await Promise.all([
    rapport_visite.getAll(),
    rapport_visite.getAllCategorie(),
    rapport_visite.getAllDetail(),
    rapport_visite.getResultatListe({ mf_id: 'm' }),
  ]);
});
afterEach(() => {
  vi.unstubAllGlobals();
  window.device = undefined;
});

const create = () =>
  datacontext.rapport_visite.create(datacontext.rapport_visite.getLocalById(1)!, { mf_id: 'm' });
const lines = () =>
  datacontext.rapport_visite
    .getRapportListeLocal()
    .map(({ mf_id, compte, date }) => ({ mf_id, compte, date }));

test('without a connection a new report and its archiving keep the list of reports right', async () => {
  datacontext.database.isOnline.set(false);
  const rapport = create();
  expect(lines()).toEqual([{ mf_id: 'm', compte: 2, date: rapport.date_rapport }]);
  datacontext.rapport_visite.deleteResultat(rapport);
  expect(lines()).toEqual([{ mf_id: 'm', compte: 1, date: new Date('2026-01-05T10:00:00') }]);
  expect(await datacontext.rapport_visite.saveLocal()).toBe(true);

  datacontext.rapport_visite.updateSignature(rapport);
  await datacontext.rapport_visite.cancelLocal();
  expect(rapport.rapport_visite_resultat_signature).toHaveLength(0);
  expect(datacontext.rapport_visite.getLocalResultatById(rapport.id!)).toMatchObject({ archived: 1 });
});

test('a report goes to the server with its answers, and the server keeps the list', async () => {
  const rapport = create();
  expect(lines()).toEqual([]);
  expect(rapport).toMatchObject({ personne_id: 'u', rapport_description: 'Conformité' });
  const [reponse] = rapport.rapport_visite_resultat_detail;
  expect(reponse).toMatchObject({ detail_description: 'Issues dégagées', rapport_visite_detail_id: 3 });
  reponse!.text_value = 'Conforme';
  // A reload that comes in between takes nothing away.
  const { rapport_visite } = datacontext;
  const forceRemote = true;
  expect(await rapport_visite.getAllDetailResultat(rapport.id!, { forceRemote })).toEqual([reponse]);
  expect([...rapport.rapport_visite_resultat_detail]).toEqual([reponse]);
  server.rows['rapport_visite_resultat'] = [];
  expect(await rapport_visite.getResultatById(rapport.id!, { forceRemote })).toBe(rapport);
  expect(await datacontext.save()).toBe(true);
  expect(
    server.bundles[0]!.entities.map(({ entityAspect }) => entityAspect.entityTypeName.split(':')[0]),
  ).toEqual(expect.arrayContaining(['rapport_visite_resultat', 'rapport_visite_resultat_detail']));
});

test('signing again replaces the signatures', async () => {
  const rapport = Object.assign(create(), { signature: 'rsg', signature2: 'agente' });
  for (const signature of ['rsg', 'nouvelle']) {
    rapport.signature = signature;
    datacontext.rapport_visite.updateSignature(rapport);
  }
  const filed = rapport.rapport_visite_resultat_signature.map(({ type, signature }) => [type, signature]);
  expect(filed).toEqual([
    [1, 'nouvelle'],
    [2, 'agente'],
  ]);
});

test('a report that a colleague has signed first shows her answers, too', async () => {
  const { rapport_visite } = datacontext;
  const answer = (text_value: string) =>
    (server.rows['rapport_visite_resultat_detail'] = [
      { id: 5, rapport_visite_resultat_id: 'ancien', text_value },
    ]);
  answer('Lu');
  const [reponse] = await rapport_visite.getAllDetailResultat('ancien');
  answer('Relu');
  server.rows['rapport_visite_resultat'] = [{ id: 'ancien', mf_id: 'm', signature: 'collègue' }];
  rapport_visite.updateSignature(rapport_visite.getLocalResultatById('ancien')!);
  expect(await rapport_visite.closeIfSigned('ancien')).toBe(true);
  expect(reponse!.text_value).toBe('Relu');
});

test('the reports of a home daycare are the active ones, the newest first', async () => {
  const rapport = create();
  const list = await datacontext.rapport_visite.getResultatListe({ mf_id: 'm' });
  expect(list.map(({ id }) => id)).toEqual([rapport.id, 'ancien']);
  expect(server.of('rapport_visite_resultat')).toHaveLength(1);
});

test('a planned visit is sent at the hours that the calendar shows', async () => {
  const { visitemf } = datacontext;
  const [start, end] = [new Date(2026, 2, 9, 14), new Date(2026, 2, 9, 15, 30)];
  visitemf.setTime(visitemf.create('u'), { start, end, allDay: false });
  await datacontext.save();
  expect(server.bundles[0]!.entities[0]).toMatchObject({
    ladate: '2026-03-09T00:00:00',
    debut: '2026-03-09T14:00:00',
    fin: '2026-03-09T15:30:00',
  });
});
