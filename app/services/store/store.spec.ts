import 'fake-indexeddb/auto';
import { TestDevice } from '../testing.ts';
import { openBrowserStore } from './browserStore.ts';
import { openDeviceStore } from './deviceStore.ts';
import type { DataRow, LocalStore } from './localStore.ts';

const row = (id: string, type: DataRow['type'] = 'read'): DataRow => ({
  id,
  value: `[${id}]`,
  type,
  load: '0',
});
const ids = async (store: LocalStore) =>
  [...(await store.readRows('read')), ...(await store.readRows('save'))].map(
    ({ id, type }) => `${id} ${type}`,
  );

describe.each([
  ['device', () => openDeviceStore((new TestDevice(), window.device!.database!))],
  ['browser', () => ((indexedDB = new IDBFactory()), openBrowserStore())],
])('store of the %s', (_, open) => {
  let store: LocalStore;
  beforeEach(async () => (store = await open()));
  afterEach(() => delete window.device);

  test('a type has one row; others go when all is replaced', async () => {
    await store.writeRows([row('a'), row('b'), row('c')]);
    await store.writeRows([row('b', 'save')]);
    expect(await ids(store)).toEqual(['a read', 'c read', 'b save']);
    expect((await store.readRows('save'))[0]).toMatchObject({ value: '[b]', load: '0' });
    await store.replaceRows([row('d')], ['b']);
    expect(await ids(store)).toEqual(['d read', 'b save']);
    await store.deleteCopies();
    expect(await ids(store)).toEqual(['b save']);
    await store.replaceRows([], []);
    expect(await ids(store)).toEqual([]);
  });

  test('parameters', async () => {
    await store.writeParam('userName', 'a@b.c');
    await store.writeParam('roles', 'x');
    await store.writeParam('roles', 'y');
    expect([await store.readParam('roles'), await store.readParam('userId')]).toEqual(['y', null]);
    await store.keepParams(['userName', 'deviceId']);
    expect([await store.readParam('roles'), await store.readParam('userName')]).toEqual([null, 'a@b.c']);
  });
});
