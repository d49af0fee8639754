import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { type PushData, currentDevice } from '#bridge/device';
import { HttpFailure, type HttpRequest } from '#kit/http/http';
import { AlertService } from './alert.ts';
import { AppConfig } from './config.ts';
import { EventBus } from './eventBus.ts';
import { GlobalService } from './global.ts';
import { HttpService } from './http.ts';
import { ModalService } from './modal.ts';
import { modals } from './modals.ts';
import { NetworkManager } from './networkManager.ts';
import { android, ios } from './platform.ts';
import { messageOf } from './refusal.ts';
import { StorageService } from './storage.ts';

const toastTime = 20_000;

type Farewell = Pick<HttpRequest, 'url' | 'params'>;

/** The phone's place at the server's push service, and what its notifications do. */
@Injectable({ providedIn: 'root' })
export class PushNotificationService {
  private readonly alerts = inject(AlertService);
  private readonly config = inject(AppConfig);
  private readonly events = inject(EventBus);
  private readonly global = inject(GlobalService);
  private readonly http = inject(HttpService);
  private readonly modals = inject(ModalService);
  private readonly network = inject(NetworkManager);
  private readonly storage = inject(StorageService);
  private readonly translate = inject(TranslateService);
  private isListening = false;
  private leaving: Promise<unknown> = Promise.resolve();

  constructor() {
    currentDevice()?.network.onChange((connected) => connected && this.leaveLate());
  }

  /** After each sign-in. Without notifications the application works all the same. */
  async initPushNotif(): Promise<void> {
    const push = currentDevice()?.push;
    if (!push) return;
    if (android()) {
      for (const { id, description } of this.config.pushNotification.channels)
        void push.createChannel({ id, name: String(this.translate.instant(description)) });
    }
    if (!this.isListening) {
      push.onReceived((data) => void this.presentPushNotification(data));
      push.onTapped((data) => void this.open(data));
      this.isListening = true;
    }
    try {
      await this.registerPushNotification(await push.register());
    } catch (error) {
      console.warn('Notifications:', error instanceof Error ? error.message : '');
    }
  }

  private async registerPushNotification(registrationId: string): Promise<void> {
    if (!(await this.storage.isOnline())) return;
    // The end of the last session must not take this one's phone away.
    await this.leaving;
    await this.storage.registrationId.set(registrationId);
    await this.http.get(`${this.config.hostName}api/PushNotification/register`, {
      params: { registrationId, deviceId: this.storage.deviceId(), provider: ios() ? 'ios' : 'android' },
      // Nobody waits for it.
      noRetryDialog: true,
      timeBeforelongLoadingMessage: -1,
    });
  }

  /** Android shows nothing by itself while the application is open. */
  private async presentPushNotification(data: PushData): Promise<void> {
    if (!android()) return;
    void currentDevice()?.push?.clear();
    if (await this.global.offer(String(data['body'] ?? ''), 'SHOW', toastTime)) await this.open(data);
  }

  /** What it is about may be gone, or no longer this user's. */
  private async open(data: PushData): Promise<void> {
    try {
      await this.showNotification(data);
    } catch (failure) {
      const isRefused = failure instanceof HttpFailure && failure.status === 400;
      await this.alerts.messageConst(isRefused ? 'NOTIFICATION_GONE' : messageOf(failure));
    }
  }

  /** Shows what a notification is about; one that names nothing that has a screen does nothing. */
  private async showNotification(data: PushData): Promise<void> {
    const { action, deviceId } = data;
    if (action === 'authorization') {
      // One prompt at a time: what is tapped meanwhile is dropped.
      if (deviceId !== this.storage.deviceId())
        await this.modals.openFrom(modals.AuthorizationLoginComponent, { data });
    } else if (action === 'show_post') {
      const id = String(data['wall_post_id']);
      const { person_id, creation_date } = await this.global.findLogbookDateAndChild(id);
      if (person_id && creation_date) this.events.publish('open_screen', `/journal/${id}`);
    } else if (action === 'show_doc') {
      const { person_id } = await this.global.findDocEntryOwner(String(data['doc_entry_id']));
      if (person_id) this.events.publish('open_screen', `/enfant/${person_id}`);
    } else if (action === 'show_presence') {
      // Parents confirm the days of their children in the files.
      this.events.publish('open_screen', this.storage.is_contact() ? '/enfants' : '/presence');
    } else if (action === 'show_email') {
      // E-mails are read elsewhere: the daily work comes forward.
      await this.global.navigateWithParams('/', { wallPostId: data['wall_post_id'] });
    }
  }

  /** To be called before the session is cleared. */
  unRegisterPushNotif(): void {
    const left = this.leave((request) => this.network.sayGoodbye(request));
    this.leaving = Promise.all([this.leaving, left]);
  }

  /**
   * A sign-out without a network leaves the phone registered, and notices about children would go on coming. The server
   * is told when it can be reached again, without the session, which the phone has forgotten.
   */
  leaveLate(): void {
    if (this.storage.refresh_token()) return;
    const tell = (request: Farewell) =>
      this.network.sendOnce({ timeout: 5000, ...request }).then(
        () => true,
        () => false,
      );
    // The try before may still arrive: then there is nothing left to say.
    this.leaving = this.leaving.then(() => this.leave(tell));
  }

  private async leave(tell: (request: Farewell) => Promise<boolean>): Promise<void> {
    const { registrationId } = this.storage;
    if (!registrationId()) return;
    const url = `${this.config.hostName}api/PushNotification/unregister`;
    const isTold = await tell({ url, params: { registrationId: registrationId() } });
    await registrationId.set(isTold ? '' : undefined);
  }
}
