import { TestBed } from '@angular/core/testing';
import { Database } from './database.ts';
import { TestDevice } from './testing.ts';

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});
afterEach(() => delete window.device);

async function open(): Promise<Database> {
  TestBed.resetTestingModule();
  const database = TestBed.inject(Database);
  await vi.waitFor(() => expect(database.isDatabaseLoaded()).toBe(true), 3000);
  return database;
}

test('on a device, lasting values stand in its database; those of the session always in the browser', async () => {
  const device = new TestDevice();
  const database = await open();
  expect([database.isOfflineEnabled(), database.isOnline()]).toEqual([true, true]);
  await database.writeToStorage('userName', 'a@b.c', true);
  await database.writeToStorage('module', 'de la base', true);
  sessionStorage.setItem('module', 'de la session');
  expect(await database.readParams('userName')).toBe('a@b.c');
  expect(await database.readParams('module')).toBe('de la session');
  expect(localStorage.getItem('userName')).toBeNull();
  device.failure = new Error('full');
  expect(await database.writeToStorage('roles', 'x', true)).toBe(false);
});

test('in a plain browser, the tab goes before the browser, and there is nothing to keep changes in', async () => {
  const database = await open();
  expect(database.isOfflineEnabled()).toBe(false);
  await database.writeToStorage('roles', 'lasting', true);
  expect(await database.readParams('roles')).toBe('lasting');
  await database.writeToStorage('roles', 'of the tab', false);
  expect(await database.readParams('roles')).toBe('of the tab');
  expect(await database.deleteLocalParams()).toBe(false);
  await expect(database.saveAllEntityOfTypes([], undefined as never)).rejects.toThrow('ne peut pas garder');
});

test('the mode outlives the application; one that the device cannot note stays as it was', async () => {
  const device = new TestDevice();
  const database = await open();
  device.failure = new Error('locked');
  await expect(database.toggleOnlineMode(false)).rejects.toThrow();
  expect(database.isOnline()).toBe(true);
  device.failure = undefined;
  await database.toggleOnlineMode(false);
  expect((await open()).isOnline()).toBe(false);
});

test('a database that is locked at the start is waited for', async () => {
  const device = new TestDevice();
  await (await open()).toggleOnlineMode(false);
  device.isLocked = true;
  setTimeout(() => (device.isLocked = false), 300);
  expect((await open()).isOnline()).toBe(false);
});

test('a device whose database does not open still works online', async () => {
  new TestDevice();
  window.device!.database!.openDatabase = () => Promise.reject(new Error('corrupt'));
  const database = await open();
  expect([database.isOnline(), database.isOfflineEnabled()]).toEqual([true, false]);
});
