import { DatePipe } from '@angular/common';
import { Component, DestroyRef, computed, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { Icon } from '#kit/icons/icon';
import { houseTime, today } from '#kit/timing/house';
import { onNewDay } from '#kit/timing/newDay';
import { Logger } from '../../../common/logger.ts';
import { activate } from '../../../layout/activate.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { type Ligne, commencer, ligneOf, terminer } from './pointages.ts';

/**
 * An employee's clock: time by code, for one installation. Its lines are those of the screen alone: they name nobody, and
 * so nothing of them is saved.
 */
@Component({
  selector: 'app-presence-employe',
  templateUrl: './presenceEmploye.html',
  styleUrl: './presenceEmploye.scss',
  imports: [DatePipe, Icon, MatButton, MatIconButton],
})
export class PresenceEmploye {
  private readonly datacontext = inject(Datacontext);
  private readonly log = inject(Logger).getLogFn('presenceEmploye', 'log');

  protected readonly clock = signal(houseTime());
  protected readonly installations = signal<readonly Entity<'installation'>[]>([]);
  protected readonly filteredInstallation = signal<number | null>(null);
  protected readonly horairecodesDefaut = signal<readonly Entity<'horairecode'>[]>([]);
  protected readonly horairecodesTache = signal<readonly Entity<'horairecode'>[]>([]);
  /** A line was begun here, and nobody has ended the day yet. */
  protected readonly inProgress = signal(false);

  private readonly lignes = signal<readonly Ligne[]>([]);
  /** Of the chosen installation, the newest one first. */
  protected readonly presences = computed(() =>
    this.lignes().filter(({ installation_id }) => installation_id === this.filteredInstallation()),
  );

  constructor() {
    const { reload } = activate({ title: 'Présences', load: () => this.load() });
    onNewDay(() => {
      // Whoever works past midnight ends her line first.
      if (!this.inProgress()) void reload(true);
    });
    const timer = setInterval(() => this.clock.set(houseTime()), 1000);
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
  }

  protected async filterInstallation(id: number | null): Promise<void> {
    this.filteredInstallation.set(id);
    await this.loadPresences();
  }

  protected addCode(code: Entity<'horairecode'>): void {
    this.inProgress.set(true);
    const ligne = commencer(code, this.filteredInstallation(), houseTime());
    this.lignes.update((lignes) => [ligne, ...lignes]);
  }

  protected terminer(ligne: Ligne): void {
    this.lignes.update((lignes) => lignes.map((one) => (one === ligne ? terminer(one, houseTime()) : one)));
  }

  protected terminerAll(): void {
    this.inProgress.set(false);
    this.lignes.update((lignes) => lignes.map((one) => terminer(one, houseTime())));
  }

  private async load(): Promise<void> {
    const { horairecode, installation } = this.datacontext;
    const [defaut, tache] = await Promise.all([
      horairecode.getAll({ predicate: { defaut_presence: 1 } }),
      horairecode.getAll({ predicate: { tache_presence: 1 } }),
    ]);
    this.horairecodesDefaut.set(defaut);
    this.horairecodesTache.set(tache);
    this.installations.set(installation.getAllLocalSync());
    await this.filterInstallation(this.filteredInstallation() ?? this.installations()[0]?.id ?? null);
  }

  /** What employees have today in the chosen installation, beside the lines that were begun here. */
  private async loadPresences(): Promise<void> {
    const installation_id = this.filteredInstallation();
    const rows = await this.datacontext.presence_histo.getAll({
      forceRemote: true,
      predicate: {
        installation_id,
        start_time: { ge: today(), lt: today(1) },
        horairecode_id: { ne: null },
        personne: { personne_type_id: typePersonne.employe },
      },
    });
    // The user may have chosen another one meanwhile.
    if (installation_id !== this.filteredInstallation()) return;
    const loaded = rows.map(ligneOf).sort((a, b) => Number(b.start_time) - Number(a.start_time));
    this.lignes.update((lignes) => [...lignes.filter(({ isLoaded }) => !isLoaded), ...loaded]);
    this.log('Chargement terminé');
  }
}
