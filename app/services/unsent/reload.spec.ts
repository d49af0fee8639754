import { TestBed } from '@angular/core/testing';
import { Database } from '../database.ts';
import { Datacontext } from '../datacontext.ts';
import { Reload } from './reload.ts';
import { TestServer, startApplication } from '../testing.ts';

afterEach(() => vi.unstubAllGlobals());

test('the page does not load anew while something would be lost, or without a connection', async () => {
  const server = new TestServer();
  const datacontext = await startApplication();
  const reload = TestBed.inject(Reload);
  datacontext.presence_debuts.create({ personne_id: 'léa' });
  await reload.fullReload();
  expect(reload.obstacle()).toBe('changes');
  await datacontext.save();
  server.rows['ping'] = new Error('Hors service');
  await reload.fullReload();
  expect(reload.obstacle()).toBe('connection');
});

test('without a connection, a page whose data never opened can load anew', async () => {
  TestBed.inject(Database).isOnline.set(false);
  const reload = TestBed.inject(Reload);
  await reload.fullReload();
  expect(reload.obstacle()).toBeNull();
  await TestBed.inject(Datacontext).opened; // it must not go on after the test
});
