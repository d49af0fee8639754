/*
 * Asks where the hours of an existing line should go. Three fields, for installation, function and
 * code, each show the present value beside a choice that starts on it. After confirmation the
 * dialog closes with the chosen combination, and the caller carries out the transfer.
 */
import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ChoiceField } from '#kit/fields/choice';
import { Icon } from '#kit/icons/icon';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { type Combinaison, FtService } from '../service/ftService.ts';
import { abrege } from '../service/temps.ts';
import type { ChoixLigne } from './fteAddLigneModal.ts';
import type { LigneFte } from './lignesFte.ts';

/**
 * One option of a choice, in the same shape for the three fields, which lets champ build them
 * alike.
 */
interface Offert {
  readonly value: number;
  readonly text: string;
}

/** Where all the hours of a timesheet line go: another installation, function or code. */
@Component({
  selector: 'app-fte-transfer-ligne-modal',
  template: `
    <app-modal title="Transférer vers">
      @for (champ of champs; track champ.label) {
        <div class="champ">
          <span>{{ abrege(champ.actuel) }}</span>
          <app-icon name="fa-arrow-right" />
          <app-choice
            [label]="champ.label"
            [choices]="champ.choix"
            [value]="champ.value()"
            (valueChange)="champ.value.set($event)"
          />
        </div>
      }
      <button modalActions matButton="filled" type="button" (click)="transfer()">Transférer</button>
    </app-modal>
  `,
  styles: `
    .champ {
      display: grid;
      grid-template-columns: 1fr auto 1fr;
      align-items: end;
      gap: 12px;
      margin-bottom: 12px;
    }
    span,
    app-icon {
      margin-bottom: 10px;
    }
  `,
  imports: [ChoiceField, Icon, MatButton, ModalFrame],
})
export class FteTransferLigneModal {
  readonly modal = inject<Modal<ChoixLigne & { readonly ligne: LigneFte }, Combinaison>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly ligne = this.modal.params.ligne;
  /**
   * Not reduced to codes without a line, unlike the dialog that adds one, so hours can be sent to
   * a combination that already has its line.
   */
  private readonly codes = inject(FtService).getHoraireCodesFiltered();
  /**
   * The order is a contract: transfer takes the values apart by position, so a field moved here
   * must move there too. Each starts on the line's own id if that is among its options. With
   * options 4 and 7, a line on 7 starts on 7, a line on a withdrawn 9 starts on 4, and an empty
   * list starts on null.
   */
  protected readonly champs = [
    champ(
      'Installation',
      this.ligne.installation_nom,
      this.ligne.installation_id,
      this.modal.params.installations.map(({ id, nom }) => ({ value: id!, text: nom ?? '' })),
    ),
    champ(
      'Fonction',
      this.ligne.fonction_description,
      this.ligne.fonction_id,
      this.modal.params.fonctions.map(({ id, description }) => ({ value: id!, text: description ?? '' })),
    ),
    champ(
      'Code',
      this.ligne.horairecode_description,
      this.ligne.horairecode_id,
      this.codes.map(({ id, description }) => ({ value: id!, text: description ?? '' })),
    ),
  ] as const;
  protected readonly abrege = abrege;

  protected async transfer(): Promise<void> {
    const message =
      "Toutes les heures seront transférées dans l'installation, la fonction et le code d'horaire sélectionnés. Voulez-vous poursuivre ?";
    // Declining leaves the dialog open with her choices intact, so she can correct them and try
    // again.
    if (!(await this.confirmDialog.agrees(message))) return;
    // Reads the signals only after she has agreed, in the order of champs: installation, function,
    // code. A field she did not touch gives its starting value, so changing just the function
    // still yields a full combination.
    const [installation_id, fonction_id, horairecode_id] = this.champs.map(({ value }) => value());
    this.modal.close({
      installation_id: installation_id!,
      fonction_id: fonction_id!,
      horairecode_id: horairecode_id!,
    });
  }
}

/** What the line has now is chosen already, else the first of all. */
const champ = (label: string, actuel: string, id: number | null, choix: readonly Offert[]) => ({
  label,
  actuel,
  choix,
  value: signal<number | null>(choix.find(({ value }) => value === id)?.value ?? choix[0]?.value ?? null),
});
