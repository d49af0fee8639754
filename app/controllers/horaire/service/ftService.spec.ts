/*
 * Runs FtService against a TestServer to check which rows a deletion sends, and what the local
 * entities hold once the server has refused one.
 */
import { TestBed } from '@angular/core/testing';
import { TestServer, startApplication } from '../../../services/testing.ts';
import { FtService } from './ftService.ts';

afterEach(() => vi.unstubAllGlobals());

test('a deleted line leaves those of colleagues', async () => {
  const server = new TestServer();
  const line = { installation_id: 1, fonction_id: 2, horairecode_id: 3 };
  server.rows['presence_ft_ligne'] = [
    { id: 1, personne_id: 'a', ...line },
    { id: 2, personne_id: 'b', ...line },
  ];
  await startApplication();
  const service = TestBed.inject(FtService);
  await service.getAllFtLigne();
  expect(await service.deleteLigne(1, [])).toBe(true);
  expect(server.bundles[0]!.entities.map(({ id }) => id)).toEqual([1]);
});

test('a bank whose deletion is refused has each of its rules once', async () => {
  const server = new TestServer();
  server.rows['banque'] = [{ id: 1 }];
  server.rows['banque_calcul'] = [{ id: 2, banque_id: 1 }];
  const { banque } = await startApplication();
  // As they come with their bank: before it.
  await banque.getAllBanqueCalcul();
  const [projet] = await banque.getAll();
  server.refuse = () => Response.json({ Message: 'Pas maintenant' }, { status: 400 });
  const rows = [...projet!.banque_calcul, projet!];
  await expect(TestBed.inject(FtService).remove(rows)).rejects.toBeDefined();
  // The refused rule must be back under its bank exactly once: [] would mean that it stayed
  // detached, [2, 2] that it was attached twice.
  expect(projet!.banque_calcul.map(({ id }) => id)).toEqual([2]);
});
