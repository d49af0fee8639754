import { Component, inject, signal } from '@angular/core';
import { MatButtonToggle, MatButtonToggleGroup } from '@angular/material/button-toggle';
import type { Comptage } from '../../../../domain/rules/analysePresences.ts';
import { Dots } from '../../../../kit/loading/dots.ts';
import { media } from '../../../../kit/media/media.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { comptages, modeAffichages, type OptionsAnalyse, sommaire, typeAffichages } from './options.ts';

type Affichage = Pick<OptionsAnalyse, 'selectedModeAffichage' | 'selectedTypeAffichage'>;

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
      @if (isPhone() && affichage(); as affichage) {
        <p id="affichage-par">Affichage par</p>
        <mat-button-toggle-group
          hideSingleSelectionIndicator
          aria-labelledby="affichage-par"
          [value]="affichage.selectedModeAffichage"
          (change)="show({ selectedModeAffichage: $event.value })"
        >
          @for (mode of modes; track mode.id) {
            <mat-button-toggle [value]="mode.id">{{ mode.court }}</mat-button-toggle>
          }
        </mat-button-toggle-group>
        @if (affichage.selectedModeAffichage === sommaire) {
          <p id="type-affichage">Type d'affichage</p>
          <mat-button-toggle-group
            hideSingleSelectionIndicator
            aria-labelledby="type-affichage"
            [value]="affichage.selectedTypeAffichage"
            (change)="show({ selectedTypeAffichage: $event.value })"
          >
            @for (type of types; track type.id) {
              <mat-button-toggle [value]="type.id">{{ type.label }}</mat-button-toggle>
            }
          </mat-button-toggle-group>
        }
      }
      @for (option of options; track option.field) {
        <p [id]="option.field">{{ option.label }}</p>
        <mat-button-toggle-group
          hideSingleSelectionIndicator
          [attr.aria-labelledby]="option.field"
          [value]="comptage()[option.field]"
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
  protected readonly options = comptages;
  protected readonly modes = modeAffichages;
  protected readonly types = typeAffichages;
  protected readonly sommaire = sommaire;
  protected readonly isPhone = media('(max-width: 575.98px)');
  protected readonly affichage = signal(this.modal.params.affichage);
  /** A value that is none of the choices shows as the first. */
  protected readonly comptage = signal(
    Object.fromEntries(
      comptages.map(({ field, choices }) => {
        const value = this.modal.params.comptage[field];
        return [field, choices.some((choice) => choice.value === value) ? value : choices[0]!.value];
      }),
    ) as unknown as Comptage,
  );
  protected readonly work = working();
  /** What could not be saved: closing once more gives it up. */
  private readonly refused = signal<Comptage | null>(null);

  protected show(chosen: Partial<Affichage>): void {
    this.affichage.update((affichage) => affichage && { ...affichage, ...chosen });
  }

  protected choose(field: keyof Comptage, value: number): void {
    this.comptage.update((comptage) => ({ ...comptage, [field]: value }));
  }

  protected readonly leave = (): Promise<void> =>
    this.work(async () => {
      const comptage = this.comptage();
      if (this.refused() === comptage) return this.modal.close(false);
      this.refused.set(comptage);
      if (await this.modal.params.apply(comptage, this.affichage())) this.modal.close(true);
    });
}
