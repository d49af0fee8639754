import { Device as DeviceInfo } from '@capacitor/device';
import { Network } from '@capacitor/network';
import { PushNotifications } from '@capacitor/push-notifications';
import type { Device, DeviceNetwork, DevicePush, PushData } from '#bridge/device';
import { Listeners } from './listeners.ts';
import { keepFile, openFile } from './nativeFiles.ts';
import { takePicture } from './nativePictures.ts';
import { phoneStorage } from './phoneStorage.ts';

/** The phone or tablet on which the application is installed. */
export async function nativeDevice(): Promise<Device> {
  const [info, { identifier }, network] = await Promise.all([
    DeviceInfo.getInfo(),
    DeviceInfo.getId(),
    nativeNetwork(),
  ]);
  return {
    platform: info.platform === 'ios' ? 'ios' : 'android',
    id: identifier,
    model: info.model,
    systemVersion: info.androidSDKVersion ?? parseInt(info.osVersion, 10),
    network,
    ...phoneStorage(),
    openFile,
    ...(info.platform === 'android' && { share: keepFile }),
    takePicture,
    push: nativePush(),
  };
}

async function nativeNetwork(): Promise<DeviceNetwork> {
  const changes = new Listeners<boolean>();
  let { connected } = await Network.getStatus();
  await Network.addListener('networkStatusChange', (status) => {
    connected = status.connected;
    changes.tell(connected);
  });
  return {
    get connected() {
      return connected;
    },
    onChange: (handler) => changes.add(handler),
  };
}

function nativePush(): DevicePush {
  const received = new Listeners<PushData>();
  // The tap may be what starts the application.
  const tapped = new Listeners<PushData>(true);
  void PushNotifications.addListener('pushNotificationReceived', ({ data }) => received.tell(data));
  void PushNotifications.addListener('pushNotificationActionPerformed', ({ notification }) =>
    tapped.tell(notification.data),
  );
  return {
    createChannel: (channel) => PushNotifications.createChannel({ ...channel, importance: 3 }),
    async register() {
      const { receive } = await PushNotifications.requestPermissions();
      if (receive !== 'granted') throw new Error('User denied permissions!');
      return new Promise((resolve, reject) => {
        void PushNotifications.addListener('registration', ({ value }) => resolve(value));
        void PushNotifications.addListener('registrationError', ({ error }) => reject(new Error(error)));
        PushNotifications.register().catch(reject);
      });
    },
    onReceived: (handler) => received.add(handler),
    onTapped: (handler) => tapped.add(handler),
    clear: () => PushNotifications.removeAllDeliveredNotifications(),
  };
}
