import { DestroyRef, Injectable, inject } from '@angular/core';
import { Datacontext } from '../../services/datacontext.ts';
import { Hubs } from '../../services/hubs.ts';
import { Security } from '../../services/security.ts';

type PresenceHub = {
  readonly client: { PresenceRefreshMessage(envelope: { lastPresenceRefreshId: number }): void };
  readonly server: { StartFromID(lastId: number, deviceId: string | null): void };
};

/** What other devices save while the screen is open. */
@Injectable()
export class Direct {
  private readonly datacontext = inject(Datacontext);
  private readonly security = inject(Security);
  private lastId = -1;

  private readonly hub = inject(Hubs).open<PresenceHub>('PresenceHub', () => {
    void this.hub.invoke('StartFromID', this.lastId, this.security.getDeviceId());
  });

  constructor() {
    this.hub.on('PresenceRefreshMessage', ({ lastPresenceRefreshId }) => {
      this.lastId = lastPresenceRefreshId;
      void this.reload();
    });
    inject(DestroyRef).onDestroy(() => this.hub.stop());
  }

  start(): void {
    if (this.datacontext.database.isOnline()) this.hub.start();
  }

  private async reload(): Promise<void> {
    const { presence_debuts, presence_fins, presence_histo } = this.datacontext;
    await Promise.all(
      [presence_debuts, presence_fins, presence_histo].map((rows) => rows.getAll({ forceRemote: true })),
    );
  }
}
