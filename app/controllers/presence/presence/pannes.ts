import { Component, inject, signal } from '@angular/core';
import { writeDateTime } from '#kit/fields/write';
import { Icon } from '#kit/icons/icon';
import { html } from '#kit/markup/markup';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { events } from '../../../common/events.ts';
import { Security } from '../../../services/security.ts';
import { Demandes } from './demandes.ts';

interface Panne {
  readonly description: string;
  readonly last_ping: string;
  readonly ip: string;
}

/** Tells which badge boards of the installation are out of order: nobody must count on their arrivals. */
@Component({
  selector: 'app-pannes',
  templateUrl: './pannes.html',
  styleUrl: './pannes.scss',
  imports: [Icon],
})
export class Pannes {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly demandes = inject(Demandes);
  private readonly security = inject(Security);
  protected readonly pannes = signal<readonly Panne[]>([]);

  constructor() {
    inject(Common).on(events.refresh, () => void this.getPannes());
    void this.getPannes();
  }

  protected async detailPanne({ last_ping, ip }: Panne): Promise<void> {
    const debut = writeDateTime(new Date(last_ping));
    const message = html`<b>Début de la panne: </b>${debut}<br /><b>Adresse IP: </b>${ip}`;
    await this.confirmDialog.show({ message, okLabel: 'OK' });
  }

  private async getPannes(): Promise<void> {
    const installationId = this.security.getInstallationId();
    const pannes = await this.demandes.ask<Panne[] | null>('pannes', { installationId });
    if (pannes !== undefined) this.pannes.set(pannes ?? []);
  }
}
