import { Injectable, inject } from '@angular/core';
import { send } from '../../kit/http/http.ts';
import { AppConfig } from './config.ts';
import { StorageService } from './storage.ts';

/** Registers the phone for push notifications. */
@Injectable({ providedIn: 'root' })
export class PushNotificationService {
  private readonly config = inject(AppConfig);
  private readonly storage = inject(StorageService);

  private registrationId?: string;

  /**
   * Leaves with the credentials of this moment, since the session ends right after it. Nobody waits for the answer, and
   * a refusal must not start another sign-out.
   */
  unRegisterPushNotif(): void {
    if (!this.registrationId) return;
    send({
      url: `${this.config.hostName}api/PushNotification/unregister`,
      params: { registrationId: this.registrationId },
      headers: { Authorization: `Bearer ${this.storage.token()}`, privateKey: this.storage.private_key() },
    }).catch(() => undefined);
    this.registrationId = undefined;
  }
}
