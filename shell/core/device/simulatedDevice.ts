import type { PushData, SimulatedDevice } from '#bridge/device';
import { choosePicture } from './choosePicture.ts';
import { Listeners } from './listeners.ts';
import { phoneStorage } from './phoneStorage.ts';
import type { SimulatedKind } from './simulatedKind.ts';

const hardware = {
  iphone: { platform: 'ios', model: 'iPhone15,2', systemVersion: 17 },
  android: { platform: 'android', model: 'Pixel 8', systemVersion: 34 },
  bureau: { platform: 'desktop', model: 'Bureau', systemVersion: 11 },
} as const;

/** A phone or desktop host for trying the application in a browser. Its database and files survive a reload. */
export function simulatedDevice(kind: SimulatedKind): SimulatedDevice {
  const received = new Listeners<PushData>();
  // The tap may be what starts the application.
  const tapped = new Listeners<PushData>(true);
  const script: SimulatedDevice['script'] = {
    pictures: [],
    opened: [],
    shared: [],
    beeps: 0,
    messages: [],
    receive: (data) => received.tell(data),
    tap: (data) => tapped.tell(data),
  };
  const every = { ...hardware[kind], id: `simulated-${kind}`, network: new SimulatedNetwork(), script };
  if (kind === 'bureau') return { ...every, postMessage: (message) => void script.messages.push(message) };

  return {
    ...every,
    ...phoneStorage(`${kind}-`),
    async openFile(file) {
      script.opened.push(file);
      open(URL.createObjectURL(file), '_blank');
    },
    share: kind === 'android' ? async (file, album) => void script.shared.push({ file, album }) : undefined,
    takePicture: async (source) =>
      script.pictures.shift() ?? { permission: 'granted', picture: await choosePicture(source) },
    beep: () => {
      script.beeps++;
      new Audio('/assets/Sound/notification.mp3').play().catch(() => undefined);
    },
    push: {
      createChannel: async () => {},
      register: async () => `${kind}-token`,
      onReceived: (handler) => received.add(handler),
      onTapped: (handler) => tapped.add(handler),
      clear: async () => {},
    },
  };
}

/** The phone's one switch: off, calls to the back-end fail while the page's own files still load. */
class SimulatedNetwork {
  private readonly listeners = new Listeners<boolean>();

  get connected(): boolean {
    return sessionStorage.getItem('simulatedNetwork') !== 'off';
  }

  set connected(connected: boolean) {
    sessionStorage.setItem('simulatedNetwork', connected ? 'on' : 'off');
    this.listeners.tell(connected);
  }

  onChange(handler: (connected: boolean) => void): () => void {
    return this.listeners.add(handler);
  }
}
