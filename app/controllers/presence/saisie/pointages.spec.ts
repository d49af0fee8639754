/*
 * Checks that `removeHoraires` touches only today's rows when the cache also holds tomorrow's. The
 * real data services run on rows of a `TestServer`; only `Jour` is replaced.
 */
import { Injector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { today } from '#kit/timing/house';
import { TestServer, startApplication } from '../../../services/testing.ts';
import { Jour } from '../jour/jour.ts';
import { Pointages } from './pointages.ts';

afterEach(() => vi.unstubAllGlobals());

test('who is awaited again today keeps what is planned for tomorrow', async () => {
  const server = new TestServer();
  server.rows['personne'] = [{ id: 'léa', personne_type_id: -1 }];
  // Row 5 starts at `today(0)` and row 6 at `today(1)`, the excluded upper bound of the period.
  server.rows['horaire'] = [0, 1].map((day) => ({
    id: 5 + day,
    personne_id: 'léa',
    type: 0,
    horairecode_id: 242,
    start_time: today(day).toISOString(),
  }));
  const datacontext = await startApplication();
  const [lea] = await datacontext.personne.getAll();
  await datacontext.horaire.getAll({ forceRemote: true });
  // Without this, the last expectation would also pass if tomorrow's row had never been loaded.
  expect(lea!.horaire).toHaveLength(2);
  const jour = { isSchool: () => false, currentService: () => null };
  const providers = [Pointages, { provide: Jour, useValue: jour }];
  const pointages = Injector.create({ providers, parent: TestBed.inject(Injector) }).get(Pointages);
  expect(pointages.removeHoraires(lea!).map(({ id }) => id)).toEqual([5]);
});
