/*
 * Chooses the run of weeks an analysis covers. Tapping a week makes it the last of a run of
 * `nombreSemaine` weeks, and the title and the marked weeks follow at once from `periode`. Nothing
 * is compiled or deleted here: the dialog closes with the period or with 'supprimer', and the
 * caller acts on it. Replacing an existing analysis asks for agreement first.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { plusDays } from '#domain/rules/cycle';
import { writeDate } from '#kit/fields/write';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import type { ReglagesArchive } from './analyseService.ts';

interface Params {
  readonly reglages: ReglagesArchive;
  /** No analysis stands yet. */
  readonly first: boolean;
}
type Semaine = ReglagesArchive['semaines'][number];
export interface Periode {
  readonly dateDebut: string;
  readonly dateFin: string;
}

/** So many weeks, of which the given one is the last. */
export function periodeDe({ debut, fin }: Semaine, semaines: number): Periode {
  // The given week is itself one of the run, hence `semaines - 1`: four weeks ending with that of
  // 2024-03-25 go back 21 days, to 2024-03-04. With one week the start does not move.
  const first = plusDays(`${debut.slice(0, 10)}T00:00`, -7 * (semaines - 1));
  return { dateDebut: writeDate(first), dateFin: fin.slice(0, 10) };
}

/** The weeks to be compiled: gives them, or that the analysis is to be deleted. */
@Component({
  selector: 'app-semaines-modal',
  template: `
    <app-modal
      [title]="periode().dateDebut + ' au ' + periode().dateFin"
      [canDelete]="!modal.params.first"
      (deleted)="modal.close('supprimer')"
    >
      <ul class="choices">
        @for (semaine of modal.params.reglages.semaines; track semaine.debut) {
          <li>
            <button type="button" [attr.aria-pressed]="isMarked(semaine.debut)" (click)="choose(semaine)">
              {{ semaine.debut }} - {{ semaine.fin }}
            </button>
          </li>
        }
      </ul>
      <button modalActions matButton="filled" type="button" (click)="confirm()">OK</button>
    </app-modal>
  `,
  imports: [MatButton, ModalFrame],
})
export class SemainesModal {
  readonly modal = inject<Modal<Params, Periode | 'supprimer'>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  /**
   * Begins as the settings themselves, which carry both dates, so the present period is marked
   * before anything is tapped.
   */
  protected readonly periode = signal<Periode>(this.modal.params.reglages);
  /**
   * Cut to the day, so that a time part in the settings does not upset the comparison as text.
   */
  private readonly limits = computed(() =>
    [this.periode().dateDebut, this.periode().dateFin].map((date) => date.slice(0, 10)),
  );

  protected isMarked(debut: string): boolean {
    const [first, last] = this.limits();
    // A week is marked when its first day lies in the period, both ends included. From 2024-03-04
    // to 2024-03-31 that marks the weeks starting on the 4th, 11th, 18th and 25th.
    return debut >= first! && debut <= last!;
  }

  protected choose(semaine: Semaine): void {
    this.periode.set(periodeDe(semaine, this.modal.params.reglages.nombreSemaine));
  }

  protected async confirm(): Promise<void> {
    const message =
      "L'analyse précédente sera supprimée et une nouvelle analyse sera compilée. Cette opération prendra un certain temps. Voulez-vous poursuivre ?";
    // The question is skipped when there is no analysis to lose. Declining returns to the dialog
    // with the chosen weeks still marked.
    if (!this.modal.params.first && !(await this.confirmDialog.agrees(message, 'OK'))) return;
    // Copies the two dates alone, since `periode` may still be the whole settings object if no
    // week was tapped.
    const { dateDebut, dateFin } = this.periode();
    this.modal.close({ dateDebut, dateFin });
  }
}
