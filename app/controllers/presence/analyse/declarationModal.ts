/*
 * Gathers a declaration of educators as steps, each a time of day and the count from then on, and
 * sends it to the server. Steps live in one signal and are recognised by object identity, so
 * adding, placing, counting and removing must all pass around the object that is in the list at
 * that moment. A new step has no time until one is placed, and `confirm` leaves out those that
 * never got one. The dialog closes with true after the server call succeeds.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatButtonToggle, MatButtonToggleGroup } from '@angular/material/button-toggle';
import { MatCheckbox } from '@angular/material/checkbox';
import { Field } from '#kit/fields/field';
import { Icon } from '#kit/icons/icon';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { tellFailure } from '../../../services/failure.ts';
import { AnalyseService, type Etape } from './analyseService.ts';
import { phrase, placer, premieresEtapes } from './etapes.ts';
import { getTimeDisplayLabel, tranchesEntre } from './tranches.ts';

interface Params {
  /** Opening time of the installation. */
  readonly ouverture: string | null | undefined;
  /**
   * On the same scale as the minutes of the steps, where 07:00 is 420. Together with the interval
   * these bounds give the times on offer.
   */
  readonly startMinutes: number;
  readonly endMinutes: number;
  /** An analysis over several weeks is being compiled. */
  readonly isCompiling: boolean;
}

/** Declares how many educators are there at each time of the week. Gives true once the server has it. */
@Component({
  selector: 'app-declaration-modal',
  templateUrl: './declarationModal.html',
  styleUrl: './declarationModal.scss',
  imports: [
    Field,
    Icon,
    MatButton,
    MatButtonToggle,
    MatButtonToggleGroup,
    MatCheckbox,
    MatIconButton,
    ModalFrame,
  ],
})
export class DeclarationModal {
  readonly modal = inject<Modal<Params, true>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly service = inject(AnalyseService);

  /**
   * Has to be chosen before `confirm` runs, since whatever is not 'MANUAL' goes out as 'AUTO'.
   */
  protected readonly mode = signal<'MANUAL' | 'AUTO' | null>(null);
  protected readonly modeAuto = signal<'presence' | 'horaire'>('presence');
  protected readonly interval = signal(15);
  protected readonly weekend = signal(false);
  protected readonly work = working();
  /**
   * Kept in the order of entry; `etapes` is the sorted view. Editing a step replaces its object,
   * so a reference taken earlier no longer matches.
   */
  private readonly steps = signal<readonly Etape[]>(premieresEtapes(this.modal.params.ouverture));
  /**
   * Steps without a time sort as Infinity and stand last. Two of them give Infinity - Infinity,
   * which is NaN; sorting treats that as equal, so they keep their order of entry.
   */
  protected readonly etapes = computed(() =>
    this.steps().toSorted((a, b) => (a.minute ?? Infinity) - (b.minute ?? Infinity)),
  );
  /** The step whose time is being chosen. */
  protected readonly choisie = signal<Etape | null>(null);
  protected readonly heures = computed(() => {
    const { startMinutes, endMinutes } = this.modal.params;
    // The step being placed is skipped, so its present time stays open to it while the times of
    // the other steps are marked as taken.
    const taken = new Set(this.steps().flatMap((etape) => (etape === this.choisie() ? [] : etape.minute)));
    return tranchesEntre(startMinutes, endMinutes, this.interval()).map((minute) => ({
      minute,
      label: getTimeDisplayLabel(minute),
      isTaken: taken.has(minute),
    }));
  });
  protected readonly heureDe = getTimeDisplayLabel;
  protected readonly phrase = phrase;

  protected add(): void {
    // The same object goes into the list and into `choisie`; `place` finds the step by that
    // identity. The count of 1 is provisional, as `placer` sets it again.
    const etape = { minute: null, count: 1 };
    this.steps.update((steps) => [...steps, etape]);
    this.choisie.set(etape);
  }

  protected remove(etape: Etape): void {
    this.steps.update((steps) => steps.filter((one) => one !== etape));
  }

  /**
   * Needs a step in `choisie`. Moving a step that already had a time also resets its count to that
   * of the step before the new time, so a number typed earlier is replaced.
   */
  protected place(minute: number): void {
    this.steps.update((steps) => placer(steps, this.choisie()!, minute));
    this.choisie.set(null);
  }

  protected count(etape: Etape, count: number | null): void {
    // An emptied field gives null and is stored as 0, which keeps the count a number.
    this.steps.update((steps) => steps.map((one) => (one === etape ? { ...one, count: count ?? 0 } : one)));
  }

  protected async confirm(): Promise<void> {
    const shared = { interval: this.interval(), weekend: this.weekend() };
    // With steps at 420, 660 and one still without a time, two are sent.
    const steps = this.steps().filter(({ minute }) => minute !== null);
    await this.work(async () => {
      try {
        await this.service.createEducatriceRequise(
          this.mode() === 'MANUAL'
            ? { steps, ...shared, mode: 'MANUAL' }
            : { steps, ...shared, mode: 'AUTO', modeAuto: this.modeAuto() },
        );
        // Reached once the server has accepted. On an error the failure is told instead and the
        // dialog stays open with its steps, so the user can try again.
        this.modal.close(true);
      } catch (error) {
        await tellFailure(this.confirmDialog, "Les présences des éducatrices n'ont pas été ajoutées", error);
      }
    });
  }
}
