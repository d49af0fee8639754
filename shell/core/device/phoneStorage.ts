import type { Device, DeviceDatabase } from '#bridge/device';

/** Database and folders of a phone, kept by its web view. The prefix parts simulated phones from each other. */
export function phoneStorage(prefix = ''): Required<Pick<Device, 'database' | 'files'>> {
  const databases = new Map<string, Promise<DeviceDatabase>>();
  return {
    database: {
      openDatabase({ name }) {
        const file = prefix + name;
        const open = databases.get(file) ?? import('./sqlite.ts').then(({ openSqlite }) => openSqlite(file));
        databases.set(file, open);
        open.catch(() => databases.delete(file));
        return open;
      },
    },
    async files(place) {
      const root = await navigator.storage.getDirectory();
      return root.getDirectoryHandle(prefix + place, { create: true });
    },
  };
}
