import { TestBed } from '@angular/core/testing';
import { Common } from '../../common/common.ts';
import type { Datacontext } from '../../services/datacontext.ts';
import { TestServer, startApplication } from '../../services/testing.ts';
import { Enregistrement } from './enregistrement.ts';

let server: TestServer;
let datacontext: Datacontext;
let enregistrement: Enregistrement;
const arrivees = () => datacontext.presence_debuts.getAllLocalSync().map(({ personne_id }) => personne_id);

beforeEach(async () => {
  server = new TestServer();
  datacontext = await startApplication();
  enregistrement = TestBed.inject(Enregistrement);
  vi.spyOn(TestBed.inject(Common), 'showUibModal').mockResolvedValue(undefined);
});
afterEach(() => vi.unstubAllGlobals());

test.each([
  [
    'a row that the server refuses',
    { EntityErrors: [{ ErrorName: 'x', ErrorMessage: 'Jour verrouillé' }] },
    403,
  ],
  ['a final failure', { Message: 'Jour verrouillé' }, 400],
])('%s is taken back, and the next arrival is saved', async (_, answer, status) => {
  const lea = datacontext.presence_debuts.create({ personne_id: 'léa' });
  const zoe = datacontext.presence_debuts.create({ personne_id: 'zoé' });
  server.refuse = () => {
    server.refuse = undefined;
    return Response.json(answer, { status });
  };
  const saved = [enregistrement.savePresence('Léa', [lea]), enregistrement.savePresence('Zoé', [zoe])];
  expect(enregistrement.enAttente()).toBe(2);
  expect(await Promise.all(saved)).toEqual([false, true]);
  expect([arrivees(), enregistrement.enAttente()]).toEqual([['zoé'], 0]);
  expect(datacontext.manager.hasChanges()).toBe(false);
});

test('a refused correction and a refused deletion bring the old hours back', async () => {
  server.rows['presence_debuts'] = [
    { id: 1, personne_id: 'léa', debut: '2026-03-02T08:00:00' },
    { id: 2, personne_id: 'zoé', debut: '2026-03-02T08:00:00' },
  ];
  const [lea, zoe] = await datacontext.presence_debuts.getAll();
  lea!.debut = new Date(2026, 2, 2, 9);
  datacontext.presence_debuts.remove(zoe!);
  server.refuse = () => Response.json({ Message: 'Non' }, { status: 400 });
  await enregistrement.savePresence('Heures', [lea!, zoe!]);
  expect(arrivees()).toEqual(['léa', 'zoé']);
  expect(lea!.debut).toEqual(new Date(2026, 2, 2, 8));
});
