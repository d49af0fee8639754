import { Component, inject, linkedSignal, signal } from '@angular/core';
import { writeDateTime } from '#kit/fields/write';
import { pressed } from '#kit/gestures/pressed';
import { Icon } from '#kit/icons/icon';
import { html } from '#kit/markup/markup';
import { lookAgain } from '#kit/timing/lookAgain';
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
  private readonly connues = signal<readonly Panne[]>([]);
  /** Put away until the next refresh; a board that falls silent again is told of again. */
  private readonly fermees = signal<ReadonlySet<string>>(new Set());
  /** They come and go between two taps: the children's cards stand below. */
  protected readonly pannes = linkedSignal<{ now: readonly Panne[]; isStill: boolean }, readonly Panne[]>({
    source: () => ({
      now: this.connues().filter((panne) => !this.fermees().has(keyOf(panne))),
      isStill: pressed(),
    }),
    computation: ({ now, isStill }, before) => (isStill && before ? before.value : now),
  });

  constructor() {
    inject(Common).on(events.refresh, () => {
      this.fermees.set(new Set());
      void this.getPannes();
    });
    void this.getPannes();
    // Attendance stays open all day: boards fall silent meanwhile, and are repaired.
    lookAgain(() => this.getPannes());
  }

  protected fermer(): void {
    this.fermees.set(new Set(this.connues().map(keyOf)));
  }

  protected async detailPanne({ last_ping, ip }: Panne): Promise<void> {
    const debut = writeDateTime(new Date(last_ping));
    const message = html`<b>Début de la panne: </b>${debut}<br /><b>Adresse IP: </b>${ip}`;
    await this.confirmDialog.show({ message, okLabel: 'OK' });
  }

  private async getPannes(): Promise<void> {
    const installationId = this.security.getInstallationId();
    const pannes = await this.demandes.ask<Panne[] | null>('pannes', { installationId });
    if (pannes !== undefined) this.connues.set(pannes ?? []);
  }
}

const keyOf = ({ description, last_ping }: Panne): string => `${description} ${last_ping}`;
