import { Component, inject, signal, untracked } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../common/common.ts';
import { events } from '../../common/events.ts';
import { callParent } from '../../common/parent.ts';
import { activate } from '../../layout/activate.ts';
import { Offline as OfflineMode } from '../../layout/offline.ts';
import { Database } from '../../services/database.ts';
import { Security } from '../../services/security.ts';

/** Says why work without a connection is not ready, and how to get there. */
@Component({
  selector: 'app-offline',
  templateUrl: './offline.html',
  styles: `
    :host {
      display: grid;
      justify-items: start;
      gap: 16px;
      max-width: 720px;
      margin: 0 auto;
      padding: 16px;
    }
    .actions {
      display: flex;
      flex-wrap: wrap;
      gap: 8px;
    }
  `,
  imports: [Icon, MatButton],
})
export class Offline {
  private readonly offline = inject(OfflineMode);
  private readonly security = inject(Security);
  protected readonly isOnline = untracked(inject(Database).isOnline);
  protected readonly hasInternetConnection = signal(false);

  constructor() {
    activate({ title: 'Hors-connexion', prime: false });
    inject(Common).on(events.refresh, () => this.retry());
    void this.security.hasInternetConnection().then((answer) => this.hasInternetConnection.set(answer));
  }

  /** Back to the server; what was changed waits on the device. */
  protected readonly goOnline = () => this.offline.ask();
  protected readonly logout = () => callParent({ type: 'logout', logout: true });

  protected retry(): void {
    location.hash = '#!/';
    location.reload();
  }
}
