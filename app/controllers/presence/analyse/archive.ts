import { DestroyRef, Injectable, computed, inject, signal, untracked } from '@angular/core';
import type { Comptage } from '#domain/rules/analysePresences';
import { AnalyseService, type ReglagesArchive } from './analyseService.ts';

const pollTime = 10_000;

/** The analysis over several weeks: where it stands, and how it will be compiled. */
@Injectable()
export class Archive {
  private readonly service = inject(AnalyseService);
  private readonly timer = signal<ReturnType<typeof setInterval> | undefined>(undefined);

  /** As the server has them, with what was chosen here since. */
  readonly reglages = signal<ReglagesArchive | null>(null);
  /** The server is being asked how far it is. */
  readonly checking = signal(false);
  readonly statut = computed(() => this.reglages()?.statut ?? -2);
  readonly inProgress = computed(() => this.statut() >= 0 && this.statut() <= 2);
  readonly isReady = computed(() => this.statut() === 3);
  readonly cible = computed(() => {
    const reglages = this.reglages();
    return reglages?.cibles.find(({ nombre }) => nombre === reglages.cibleSemaine);
  });

  readonly cibles = computed(() =>
    (this.reglages()?.cibles ?? []).map(({ nombre, description }) => ({ value: nombre, text: description })),
  );

  constructor() {
    inject(DestroyRef).onDestroy(() => this.stop());
  }

  async load(): Promise<void> {
    const reglages = await this.service.getArchiveSettings();
    if (reglages) this.reglages.set(reglages);
  }

  change(values: Partial<ReglagesArchive>): void {
    this.reglages.update((reglages) => reglages && { ...reglages, ...values });
  }

  comptage(): Comptage {
    const { dossierPuce, groupeAge, minute, debutRounding, finRounding } = this.reglages()!;
    return {
      modeInstallation: dossierPuce,
      modeGroupeAge: groupeAge,
      intervalMinute: minute,
      debutRounding,
      finRounding,
    };
  }

  setComptage({ modeInstallation, modeGroupeAge, intervalMinute, ...roundings }: Comptage): void {
    this.change({
      dossierPuce: modeInstallation,
      groupeAge: modeGroupeAge,
      minute: intervalMinute,
      ...roundings,
    });
  }

  /** Asks now and then how far the server is, until it is done one way or the other. */
  follow(done: () => void): void {
    this.stop();
    const check = async () => {
      if (untracked(this.checking)) return;
      this.checking.set(true);
      try {
        await this.load();
        if (untracked(this.inProgress) || !untracked(this.timer)) return;
        this.stop();
        done();
      } catch (error) {
        // The next time may bring an answer.
        console.error(error);
      } finally {
        this.checking.set(false);
      }
    };
    this.timer.set(setInterval(() => void check(), pollTime));
    void check();
  }

  stop(): void {
    clearInterval(untracked(this.timer));
    this.timer.set(undefined);
  }
}
