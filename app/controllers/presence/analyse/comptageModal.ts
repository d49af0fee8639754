/*
 * Lets the user choose how attendance is counted and, on phones, what the rows stand for. The
 * dialog works on its own copies of the choices, held in two signals, and hands them to `apply`
 * when it is closed rather than at each click. The caller's answer decides whether the dialog goes
 * away; after a refusal, closing again without touching the counting options drops them.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { MatButtonToggle, MatButtonToggleGroup } from '@angular/material/button-toggle';
import type { Comptage } from '#domain/rules/analysePresences';
import { Dots } from '#kit/loading/dots';
import { media } from '#kit/media/media';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { type Affichage, affichages, comptages, sommaire } from './options.ts';

interface Params {
  readonly comptage: Comptage;
  /** What the rows of the screen stand for: phones choose it here too. */
  readonly affichage?: Affichage;
  /** Takes the choices over when the dialog is closed. False: they were refused, and the dialog stays. */
  readonly apply: (comptage: Comptage, affichage?: Affichage) => Promise<boolean>;
}

/** How attendance is counted into slots. Closing it applies the choices. */
@Component({
  selector: 'app-comptage-modal',
  template: `
    <app-modal title="Options" [leave]="leave">
      @if (work.busy()) {
        <app-dots />
      }
      @for (option of options(); track option.field) {
        <p [id]="option.field">{{ option.label }}</p>
        <mat-button-toggle-group
          hideSingleSelectionIndicator
          [attr.aria-labelledby]="option.field"
          [value]="choisis()[option.field]"
          (change)="choose(option.field, $event.value)"
        >
          @for (choice of option.choices; track choice.value) {
            <mat-button-toggle [value]="choice.value">{{ choice.text }}</mat-button-toggle>
          }
        </mat-button-toggle-group>
      }
    </app-modal>
  `,
  styles: `
    p {
      margin: 16px 0 4px;
      font: var(--mat-sys-label-large);
    }
  `,
  imports: [Dots, MatButtonToggle, MatButtonToggleGroup, ModalFrame],
})
export class ComptageModal {
  readonly modal = inject<Modal<Params, boolean>>(Modal);
  private readonly isPhone = media('(max-width: 575.98px)');
  /**
   * Stays undefined when the caller passed none; the menus of the screen are then not offered,
   * even on a phone.
   */
  private readonly affichage = signal(this.modal.params.affichage);
  /** A value that is none of the choices shows as the first. */
  private readonly comptage = signal(
    Object.fromEntries(
      comptages.map(({ field, choices }) => {
        // An `intervalMinute` of 0, which `comptageDe` gives when nothing is stored, is neither 15
        // nor 5, so the dialog starts at 15, the first choice listed. That value is also what
        // `apply` receives if the user changes nothing.
        const value = this.modal.params.comptage[field];
        return [field, choices.some((choice) => choice.value === value) ? value : choices[0]!.value];
      }),
    ) as unknown as Comptage,
  );
  /**
   * Wide screens get the counting options alone. On phones the display mode comes first, and the
   * display type follows it as long as the mode is `sommaire`, so this list grows or shrinks while
   * the dialog is open.
   */
  protected readonly options = computed(() => {
    const affichage = this.affichage();
    if (!affichage || !this.isPhone()) return comptages;
    const [mode, type] = affichages;
    return [mode, ...(affichage.selectedModeAffichage === sommaire ? [type] : []), ...comptages];
  });
  /**
   * One lookup by field name for the template. It works because the two sets of field names do not
   * overlap.
   */
  protected readonly choisis = computed((): Partial<Affichage & Comptage> => ({
    ...this.affichage(),
    ...this.comptage(),
  }));
  protected readonly work = working();
  /** What could not be saved: closing once more gives it up. */
  private readonly refused = signal<Comptage | null>(null);

  /**
   * The field name tells which signal it belongs to. Each update builds a new object, and `leave`
   * counts on that to notice that a counting option was changed after a refusal.
   */
  protected choose(field: keyof Affichage | keyof Comptage, value: number): void {
    if (field in this.comptage()) this.comptage.update((comptage) => ({ ...comptage, [field]: value }));
    else this.affichage.update((affichage) => affichage && { ...affichage, [field]: value });
  }

  protected readonly leave = (): Promise<void> =>
    this.work(async () => {
      const comptage = this.comptage();
      // Same object as last time: it was refused and not changed since, so the dialog closes with
      // false and `apply` is not called again.
      if (this.refused() === comptage) return this.modal.close(false);
      // Set before the call, so that an `apply` that throws counts as refused too and the next
      // closing still gets out.
      this.refused.set(comptage);
      if (await this.modal.params.apply(comptage, this.affichage())) this.modal.close(true);
    });
}
