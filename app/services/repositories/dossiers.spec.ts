import { TestBed } from '@angular/core/testing';
import type { Datacontext } from '../datacontext.ts';
import { Security } from '../security.ts';
import { TestServer, startApplication } from '../testing.ts';

let server: TestServer;
let datacontext: Datacontext;
beforeEach(async () => {
  server = new TestServer();
  datacontext = await startApplication();
  vi.spyOn(TestBed.inject(Security), 'getUserId').mockReturnValue('u');
});
afterEach(() => vi.unstubAllGlobals());

const ids = (rows: readonly { id: unknown }[]) => rows.map(({ id }) => id);

test('a new document of a child takes over what the client has set for its type', async () => {
  server.rows['enfant_document_type'] = [0, 1, 2, 3, 4, 5, 6, 7].map((id) => ({ id }));
  server.rows['enfant_document_type_defaut'] = [
    { id: 1, enfant_document_type_id: 5 },
    { id: 2, enfant_document_type_id: 1, nom_autorise: 'CPE', element_autorise: 'Tempra' },
    { id: 3, enfant_document_type_id: 7 },
  ];
  const { enfant } = datacontext;
  await Promise.all([enfant.getAllDocumentType(), enfant.getAllDocumentTypeDefaut()]);
  expect(ids(enfant.getAllDocumentTypeSync())).toEqual([1, 2, 3, 6]);
  expect(ids(enfant.getAllDocumentTypeDefautSync())).toEqual([2, 3]);

  expect(enfant.createDocumentEnfant('e', 2)).toBeNull();
  expect(datacontext.manager.hasChanges()).toBe(false);
  const form = enfant.createDocumentEnfant('e', 1)!;
  expect(form).toMatchObject({ nom_autorise: 'CPE', element_autorise: 'Tempra' });
  expect(form.enfant_document).toMatchObject({ personne_id: 'e', enfant_document_type_id: 1 });
});

test('a board is silent from its first outage on; the user subscribes and unsubscribes at once', async () => {
  const start_time = '2026-02-03T07:00:00';
  server.rows['tableau'] = [{ id: 1 }, { id: 2 }];
  server.rows['tableau_panne'] = [
    { id: 1, tableau_id: 2, start_time: '2026-02-03T09:00:00' },
    { id: 2, tableau_id: 2, start_time },
  ];
  const { tableau } = datacontext;
  const [porte, entree] = await tableau.getAll();
  expect(tableau.etat(porte!)).toEqual({ running: true, lastScan: null, assigned: false });
  expect(tableau.etat(entree!)).toMatchObject({ running: false, lastScan: new Date(start_time) });

  await tableau.assignUser(porte!);
  await tableau.assignUser(porte!);
  expect(server.bundles.map(({ entities }) => entities[0])).toMatchObject([
    { tableau_id: 1, personne_id: 'u' },
  ]);
  expect(tableau.etat(porte!).assigned).toBe(true);
  await tableau.unassignUser(porte!);
  await tableau.unassignUser(porte!);
  expect([server.bundles.length, tableau.etat(porte!).assigned]).toEqual([2, false]);
});

test('a requested day that was taken back is asked for again', async () => {
  server.rows['demande_employe'] = [{ id: 4, statut: 1 }];
  server.rows['demande_employe_date'] = [{ demande_employe_id: 4, date: '2026-02-03T00:00:00' }];
  const { demande_employe } = datacontext;
  const [[demande], [day]] = await Promise.all([
    demande_employe.getAll([0, 1]),
    demande_employe.getAllDate(),
  ]);
  datacontext.manager.getEntities('demande_employe_date').forEach((row) => row.entityAspect.setDeleted());
  expect(demande_employe.createDate(demande!, new Date(2026, 1, 3))).toBe(day);
  expect(datacontext.manager.hasChanges()).toBe(false);
});

test('medications of the system and of the client stay apart', async () => {
  const { medicament } = datacontext;
  server.rows['medicament'] = [{ id: 1, description: 'Tempra', systeme: true }];
  await medicament.getAllSystem({ forceRemote: true });
  server.rows['medicament'] = [{ id: 2, description: 'Sirop maison' }];
  expect(ids(await medicament.getAll({ forceRemote: true }))).toEqual([2]);
  expect(ids(await medicament.getAllSystem())).toEqual([1]);
  expect(ids(await medicament.getAll())).toEqual([2]);
});

test('a vote in the support base leaves at once, and a second thought changes it', async () => {
  server.rows['jiraissue'] = [{ ID: 7, type: 'VOTE', summary: 'Menu' }];
  const { jiraissue } = datacontext;
  const [issue] = await jiraissue.getAllVote();
  expect(server.of('jiraissue')[0]).toContain('type=VOTE&id=0');
  await jiraissue.like(issue!);
  await jiraissue.dislike(issue!);
  const votes = server.bundles.map(({ entities }) => entities.map(({ issueid, vote }) => [issueid, vote]));
  expect(votes).toEqual([[[7, 1]], [[7, -1]]]);
  expect(jiraissue.votes.getAllLocalSync()).toHaveLength(1);
  expect(datacontext.manager.getEntities('jiraissue')).toHaveLength(0);
});
