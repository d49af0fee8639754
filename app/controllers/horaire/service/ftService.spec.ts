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
