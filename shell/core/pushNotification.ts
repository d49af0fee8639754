import { Injectable, inject } from '@angular/core';
import { AppConfig } from './config.ts';
import { NetworkManager } from './networkManager.ts';

/** The phone's place at the server's push service. */
@Injectable({ providedIn: 'root' })
export class PushNotificationService {
  private readonly config = inject(AppConfig);
  private readonly network = inject(NetworkManager);

  /** Names this device at the server's push service, once it is registered. */
  registrationId?: string;

  /** To be called before the session is cleared. */
  unRegisterPushNotif(): void {
    const { registrationId } = this;
    if (!registrationId) return;
    const url = `${this.config.hostName}api/PushNotification/unregister`;
    this.network.sayGoodbye({ url, params: { registrationId } });
  }
}
