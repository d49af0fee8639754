import type { Device, DeviceDatabase } from '../../../bridge/device.ts';

type Kind = 'iphone' | 'android' | 'bureau';

const hardware = {
  iphone: { platform: 'ios', model: 'iPhone15,2', systemVersion: 17 },
  android: { platform: 'android', model: 'Pixel 8', systemVersion: 34 },
  bureau: { platform: 'desktop', model: 'Bureau', systemVersion: 11 },
} as const satisfies Record<Kind, Pick<Device, 'platform' | 'model' | 'systemVersion'>>;

/** The device that a tab plays, asked for once in its address: `?device=iphone`. `?device=` ends it. */
export function simulatedKind(): Kind | undefined {
  const asked = new URLSearchParams(location.search).get('device');
  if (asked !== null) sessionStorage.setItem('simulatedDevice', asked);
  const kind = sessionStorage.getItem('simulatedDevice') ?? '';
  return kind in hardware ? (kind as Kind) : undefined;
}

/** A phone or desktop host for trying the application in a browser. Its database and files survive a reload. */
export function simulatedDevice(kind: Kind): Device {
  const databases = new Map<string, Promise<DeviceDatabase>>();
  const network = new SimulatedNetwork();
  const common = { ...hardware[kind], id: `simulated-${kind}`, network };
  if (kind === 'bureau') return common;
  return {
    ...common,
    database: {
      openDatabase({ name }) {
        const file = `${kind}-${name}`;
        const open = databases.get(file) ?? import('./sqlite.ts').then(({ openSqlite }) => openSqlite(file));
        databases.set(file, open);
        return open;
      },
    },
    async files(place) {
      const root = await navigator.storage.getDirectory();
      return root.getDirectoryHandle(`${kind}-${place}`, { create: true });
    },
  };
}

/** The one switch of the simulated phone's connection: `device.network.connected = false`. */
class SimulatedNetwork {
  private readonly handlers = new Set<(connected: boolean) => void>();
  private state = sessionStorage.getItem('simulatedNetwork') !== 'off';

  get connected(): boolean {
    return this.state;
  }

  set connected(connected: boolean) {
    sessionStorage.setItem('simulatedNetwork', connected ? 'on' : 'off');
    this.state = connected;
    for (const handler of this.handlers) handler(connected);
  }

  onChange(handler: (connected: boolean) => void): () => void {
    this.handlers.add(handler);
    return () => this.handlers.delete(handler);
  }
}
