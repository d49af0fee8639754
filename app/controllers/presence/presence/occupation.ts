import { Component, computed, inject, signal } from '@angular/core';
import { Common } from '../../../common/common.ts';
import { events } from '../../../common/events.ts';
import { Database } from '../../../services/database.ts';
import { Security } from '../../../services/security.ts';
import { Demandes } from './demandes.ts';
import { readOptions, saveOptions } from '../jour/options.ts';

/** A figure of the installation, as the server words it. Its number is its place in the list. */
export interface Statistique {
  readonly id: number;
  readonly description: string;
  readonly value: string | number;
  readonly timestamp: string;
}

/** The fifth counter: a figure that the user chooses among those of the server. A tap brings it up to date. */
@Component({ selector: 'app-occupation', templateUrl: './occupation.html', styleUrl: './occupation.scss' })
export class Occupation {
  private readonly common = inject(Common);
  private readonly demandes = inject(Demandes);
  private readonly security = inject(Security);
  protected readonly isOnline = inject(Database).isOnline;

  protected readonly isLoading = signal(false);
  private readonly occupationStats = signal<readonly Statistique[]>([]);
  private readonly occupationStatSelected = signal(readOptions().occupationStatSelected);
  protected readonly statistique = computed(() => this.occupationStats()[this.occupationStatSelected()]);

  constructor() {
    this.common.on(events.refresh, () => void this.getOccupationStats());
    void this.getOccupationStats();
  }

  protected async showOccupationStats(): Promise<void> {
    const isNew = await this.getOccupationStats();
    const statistiques = this.occupationStats();
    if (!isNew || statistiques.length < 2) return;
    const { Statistiques } = await import('./statistiques.ts');
    const params = { statistiques, current: this.occupationStatSelected() };
    const chosen = await this.common.showUibModal(Statistiques, params, { popover: true });
    if (chosen) this.select(chosen.id);
  }

  /** False: there was no answer, and the old figures stay. */
  private async getOccupationStats(): Promise<boolean> {
    this.isLoading.set(true);
    const installationId = this.security.getInstallationId();
    const stats = await this.demandes.ask<Statistique[] | null>('occupation_stat', { installationId });
    this.isLoading.set(false);
    if (stats === undefined) return false;
    this.occupationStats.set(stats ?? []);
    if (!this.statistique()) this.select(0);
    return true;
  }

  private select(occupationStatSelected: number): void {
    this.occupationStatSelected.set(occupationStatSelected);
    saveOptions({ ...readOptions(), occupationStatSelected });
  }
}
