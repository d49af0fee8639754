/*
 * Lets the employee pick the installation, function and code of a new timesheet line. The two
 * choices are signals, and the code buttons are computed from them, leaving out codes already used
 * by a line of that pair. Clicking a code closes the dialog with the full combination; this
 * component stores nothing itself and leaves the adding to its caller.
 */
import { Component, computed, inject, signal } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { ChoiceField } from '#kit/fields/choice';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { couleursDe } from '../service/couleurs.ts';
import { type Combinaison, FtService } from '../service/ftService.ts';
import type { Periode } from '../service/temps.ts';

/**
 * Also extended by the transfer dialog, so a change here touches both dialogs and the page that
 * fills it.
 */
export interface ChoixLigne {
  readonly personneId: string;
  readonly periode: Periode;
  readonly installations: readonly Entity<'installation'>[];
  readonly fonctions: readonly Entity<'fonction'>[];
  /** What the timesheet is filtered by, else where and as what she usually works. */
  readonly installationId: number | null;
  readonly fonctionId: number | null;
}

/** The code of a new timesheet line: one that has no line yet for the installation and the function. */
@Component({
  selector: 'app-fte-add-ligne-modal',
  template: `
    <app-modal title="Ajouter une ligne">
      <div class="place">
        <app-choice label="Installation" [choices]="installations" [(value)]="installationId" />
        <app-choice label="Fonction" [choices]="fonctions" [(value)]="fonctionId" />
      </div>
      <div class="codes">
        @for (code of codes(); track code.id) {
          <button type="button" [style]="couleursDe(code, '#56605f')" (click)="choose(code)">
            {{ code.description }}
          </button>
        } @empty {
          <p>Tous les codes ont déjà leur ligne.</p>
        }
      </div>
    </app-modal>
  `,
  styles: `
    .place,
    .codes {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(200px, 1fr));
      gap: 12px;
    }
    .codes {
      margin-top: 16px;
    }
    button {
      min-height: 48px;
      padding: 4px 12px;
      border-radius: 8px;
      font-weight: 600;
    }
  `,
  imports: [ChoiceField, ModalFrame],
})
export class FteAddLigneModal {
  readonly modal = inject<Modal<ChoixLigne, Combinaison & { readonly bc_id: number | null }>>(Modal);
  private readonly ftService = inject(FtService);
  private readonly choix = this.modal.params;
  protected readonly installations = this.choix.installations.map(({ id, nom }) => ({
    value: id!,
    text: nom ?? '',
  }));
  protected readonly fonctions = this.choix.fonctions.map(({ id, description }) => ({
    value: id!,
    text: description ?? '',
  }));
  /**
   * Without a given id the first installation is chosen, and with an empty list it stays null, in
   * which case no code can be picked.
   */
  protected readonly installationId = signal(
    this.choix.installationId ?? this.choix.installations[0]?.id ?? null,
  );
  protected readonly fonctionId = signal(this.choix.fonctionId ?? this.choix.fonctions[0]?.id ?? null);
  /** Those of the whole timesheet; each choice looks among them. */
  private readonly lignes = this.ftService.getAllFtLigneLocalSync(this.choix.personneId, this.choix.periode);
  /**
   * If the sheet has a line for installation 1, function 2 and code 5, code 5 is missing while
   * that pair is chosen and comes back when the function is changed to 3. The lines were read once
   * when the dialog opened; it is the two choices that make this list change.
   */
  protected readonly codes = computed(() => {
    const here = this.lignes.filter(
      ({ installation_id, fonction_id }) =>
        installation_id === this.installationId() && fonction_id === this.fonctionId(),
    );
    // Starts from the codes the service offers, so a withdrawn code does not appear even when it
    // has no line.
    return this.ftService
      .getHoraireCodesFiltered()
      .filter(({ id }) => !here.some(({ horairecode_id }) => horairecode_id === id));
  });
  protected readonly couleursDe = couleursDe;

  protected choose({ id: horairecode_id, bc_id }: Entity<'horairecode'>): void {
    const [installation_id, fonction_id] = [this.installationId(), this.fonctionId()];
    // A click without both an installation and a function does nothing and the dialog stays open.
    // The bc_id of the code travels along for the caller, which separates it from the combination.
    if (installation_id && fonction_id) {
      this.modal.close({ installation_id, fonction_id, horairecode_id, bc_id });
    }
  }
}
