/*
 * Edits the hours that one timesheet line has on one day. The stored rows are copied into the fts
 * signal, and additions, edits and removals touch only that copy until she saves. Saving validates
 * the copy, writes it onto the rows, checks whether the day was changed elsewhere, and then saves
 * the edition; any other outcome cancels the edition. The link between the two sides is
 * presenceFtId, which tells the row an entry came from.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { typeFt } from '#domain/entities/codes';
import { dayNumber } from '#domain/rules/cycle';
import { markDeleted } from '#kit/entities/saves';
import { Field } from '#kit/fields/field';
import { onDay } from '#kit/fields/onDay';
import { toTime } from '#kit/fields/write';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { minutesToHours } from '../../../common/texts.ts';
import { Conflicts } from '../../../services/conflicts/conflicts.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { joursModifies, messageModifies } from '../saisie/conflits.ts';
import { FtEditNoteModal } from '../saisie/ftEditNoteModal.ts';
import { couleursDe } from '../service/couleurs.ts';
import { type HeuresDefaut, type StatutJour, FtService, memeLigne } from '../service/ftService.ts';
import { getPauseFormatHour, type Horaire, type Periode, plage, type Puce } from '../service/temps.ts';
import { type Heures, dureeHeures, heuresDe, nouvellesHeures, pauseNonRemu, validate } from './journee.ts';
import type { JourLigne, LigneFte } from './lignesFte.ts';

interface Params {
  readonly personneId: string;
  readonly periode: Periode;
  readonly ligne: LigneFte;
  readonly jour: JourLigne;
  readonly status: Pick<StatutJour, 'locked' | 'approved'> | null;
  readonly defaults: readonly HeuresDefaut[];
}

/** What forbids changes to a timesheet that is no longer the employee's. */
export function refusDe(status: Params['status']): string {
  // Submission is tested first, so a sheet both locked and approved gives the message about
  // submission. The empty string means changes are allowed, and callers test it as a boolean.
  if (status?.locked)
    return "La feuille de temps a été soumise. Il n'est pas possible d'effectuer de modification.";
  return status?.approved
    ? "La feuille de temps a été approuvée. Il n'est pas possible d'effectuer de modification."
    : '';
}

/** An employee's hours of one day on one line of her timesheet. Gives true when they were saved. */
@Component({
  selector: 'app-fte-modal',
  templateUrl: './fteModal.html',
  styleUrl: './fteModal.scss',
  imports: [Field, Icon, MatButton, MatIconButton, ModalFrame],
})
export class FteModal {
  readonly modal = inject<Modal<Params, boolean>>(Modal);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly conflicts = inject(Conflicts);
  private readonly datacontext = inject(Datacontext);
  private readonly ftService = inject(FtService);
  /**
   * Groups the row changes made here, so that they can be saved or cancelled together.
   */
  private readonly edition = this.datacontext.edit();

  private readonly ligne = this.modal.params.ligne;
  private readonly jour = this.modal.params.jour.jour;
  /** The rows that the hours stand for. */
  private readonly stored = signal(this.ftService.getFtLocalSyncByIds(this.modal.params.jour.fteIds));
  protected readonly title = `${this.ligne.horairecode_description} - ${this.modal.params.jour.day}`;
  protected readonly refus = refusDe(this.modal.params.status);
  /**
   * Copied before sorting, since sort works in place and the array belongs to the page that opened
   * the dialog.
   */
  protected readonly defaults = [...this.modal.params.defaults].sort((a, b) => +a.start - +b.start);
  /**
   * The schedule's code is first translated into its timesheet code. A schedule whose translated
   * code is not found is left out, so the entries shown all have a code to compare with the
   * line's.
   */
  protected readonly horaires = this.ftService
    .getHoraireEmployeJour(this.modal.params.personneId, this.jour)
    .flatMap((horaire) => {
      const code = this.ftService.getHoraireCode(this.ftService.corrHorairecodeFt(horaire.horairecode_id));
      return code ? [{ horaire, code }] : [];
    });
  protected readonly presences = this.ftService.getPresenceEmployeJour(
    this.modal.params.personneId,
    this.jour,
  );

  /**
   * The id is a position, used to tell entries apart on screen; it is not the id of the stored
   * row.
   */
  protected readonly fts = signal<readonly Heures[]>(
    this.stored().map((ft, id) => ({ id, ...heuresDe(ft) })),
  );
  private readonly asked = signal(false);
  /** Hours are to be chosen: at once where there are none. */
  protected readonly adding = computed(() => !this.refus && (this.asked() || !this.fts().length));
  protected readonly work = working();

  protected readonly couleursDe = couleursDe;
  protected readonly dureeHeures = dureeHeures;
  protected readonly getPauseFormatHour = getPauseFormatHour;
  protected readonly minutesToHours = minutesToHours;
  protected readonly plage = plage;
  protected readonly toTime = toTime;
  protected readonly validate = validate;

  protected showAdd(): void {
    this.asked.set(true);
  }

  protected cancelAdd(): void {
    // With no hours to go back to, cancelling closes the dialog, because adding would otherwise
    // stay true.
    if (this.fts().length) this.asked.set(false);
    else this.modal.close();
  }

  protected add(heures: Omit<Heures, 'id'>): void {
    // One above the highest id in use, with -1 so that an empty list starts at 0. With 0 and 2
    // left after a removal, the next is 3, which cannot clash with an entry still present.
    const id = Math.max(-1, ...this.fts().map((one) => one.id)) + 1;
    this.fts.update((fts) => [...fts, { ...heures, id }]);
    this.asked.set(false);
  }

  protected addDefault({ start, end, pause }: HeuresDefaut): void {
    this.add(nouvellesHeures(start, end, pause));
  }

  /** As long as the installation is open. */
  protected addDefaultInstallation(): void {
    const { installation_id } = this.ligne;
    const installation = installation_id && this.datacontext.installation.getLocalById(installation_id);
    // Both opening and closing times are needed; if either is missing, or the installation is not
    // held locally, the hours become 7:00 to 16:00.
    const { heure_ouvertureDateTime: start, heure_fermetureDateTime: end } = installation || {};
    // The day is arbitrary: write places the start and end on the edited day through onDay.
    const at = (hour: number) => new Date(2000, 0, 1, hour);
    this.add(start && end ? nouvellesHeures(start, end) : nouvellesHeures(at(7), at(16)));
  }

  protected async addHoraire(horaire: Horaire, code: { id: number | null; description: string | null }) {
    // Hours added here are saved under this line's code, so a schedule with another code is
    // refused and she is told which line it belongs to.
    if (code.id !== this.ligne.horairecode_id) {
      const message = `Vous ne pouvez pas ajouter cet horaire. Le code d'horaire ne correspond pas à la ligne sélectionnée. Vous devez ajouter cet horaire dans la journée de la ligne ${code.description} de votre feuille de temps.`;
      await this.confirmDialog.show({ message, okLabel: 'OK' });
      return;
    }
    if (!(await this.confirmDialog.agrees('Voulez-vous ajouter cet horaire à votre feuille de temps ?')))
      return;
    // The pause is taken without its sign: -30 and 30 both give 30, and null gives 0.
    this.add(nouvellesHeures(horaire.debut, horaire.fin, Math.abs(horaire.pause ?? 0)));
  }

  protected async addPresence({ start_time, end_time }: Puce): Promise<void> {
    if (!(await this.confirmDialog.agrees('Voulez-vous ajouter cette présence à votre feuille de temps ?')))
      return;
    this.add(nouvellesHeures(start_time, end_time));
  }

  protected edit({ id }: Heures, values: Partial<Heures>): void {
    // Replaces the matching entry with a new object instead of changing it, so the signal notices.
    // An id that is gone changes nothing.
    this.fts.update((fts) => fts.map((one) => (one.id === id ? { ...one, ...values } : one)));
  }

  protected remove({ id }: Heures): void {
    // Touches only the copy. A stored row behind the entry is marked deleted later, in write,
    // because its id is no longer kept.
    this.fts.update((fts) => fts.filter((one) => one.id !== id));
  }

  protected async note(heures: Heures): Promise<void> {
    const params = { note: heures.note_employe, readonly: !!this.refus };
    const note = await this.common.showUibModal(FtEditNoteModal, params);
    // Undefined means the note dialog gave no answer. An emptied note is an answer and replaces
    // the old one.
    if (note !== undefined) this.edit(heures, { note_employe: note });
  }

  /** Only now the stored rows follow. When that fails they are as before, and the hours still stand here. */
  protected readonly save = async (): Promise<void> => {
    // Checked before any row is touched, so a refusal here leaves nothing to cancel.
    if (this.fts().some((heures) => validate(heures))) {
      const message = 'Une ou plusieurs erreurs sont présentes. Les heures ne peuvent être enregistrées.';
      await this.confirmDialog.show(message);
      return;
    }
    let saved = false;
    try {
      this.write();
      // The check for changes elsewhere comes before the save and can stop it. When nothing
      // differs there is nothing to send, and that counts as saved.
      saved = (await this.isUpToDate()) && (!this.edition.changes().length || (await this.edition.save()));
    } finally {
      // Reached on a refusal, a failed save or an exception alike, so the rows do not keep values
      // that were not saved.
      if (!saved) this.edition.cancel(true);
    }
    if (saved) this.modal.close(true);
  };

  /** False: somebody else, or her other device, has noted something on this day that she has to look at first. */
  private async isUpToDate(): Promise<boolean> {
    const { personneId, periode } = this.modal.params;
    const place = { ...periode, personneId, type_ft: typeFt.employe };
    const days = await joursModifies(this.datacontext, place, (questions) =>
      this.conflicts.choose(questions),
    );
    // No answer to the questions ends the save, and the hours on screen stay as she entered them.
    if (!days) return false;
    // Reads the rows again, since the check may have changed them, and keeps those of this line
    // only: the same day can hold hours on other lines.
    const rows = this.ftService
      .getFtEmploye(personneId, { start: this.jour, end: this.jour })
      .filter((row) => memeLigne(row, this.ligne));
    // New ones are made anew when she saves again.
    this.stored.set(rows.filter(({ id }) => id! > 0));
    // Built from all the rows, including those created by write, so her new hours stay on screen.
    // As those are not in stored, a second save creates them again.
    this.fts.set(rows.map((row, id) => ({ id, ...heuresDe(row) })));
    // Only a change on the edited day holds the save back. If just the 5th changed while she edits
    // the 6th, the save goes on; if the 6th changed, she is shown the new state and has to save
    // again.
    const isSeen = !days.some((day) => dayNumber(day) === dayNumber(this.jour));
    if (!isSeen) await this.confirmDialog.show({ message: messageModifies(days), okLabel: 'OK' });
    return isSeen;
  }

  private write(): void {
    const { installation_id, fonction_id, horairecode_id } = this.ligne;
    // With rows 11 and 12 stored, and entries for 11 plus a new one on screen, row 12 is marked
    // deleted, row 11 takes the new values and one row is created.
    const kept = new Set(this.fts().map(({ presenceFtId }) => presenceFtId));
    for (const row of this.stored()) if (!kept.has(row.id!)) markDeleted(row as never);
    for (const heures of this.fts()) {
      const values = {
        debut: onDay(this.jour, heures.debut),
        fin: onDay(this.jour, heures.fin),
        pause_non_remu: pauseNonRemu(heures),
        note_employe: heures.note_employe,
      };
      // An entry that matches no stored row is a new one, and gets the line's combination and the
      // person in addition to its hours.
      const row = this.stored().find(({ id }) => id === heures.presenceFtId);
      if (row) Object.assign(row, values);
      else {
        this.datacontext.presence_ft.create({
          ...values,
          start_time: this.jour,
          type_ft: typeFt.employe,
          personne_id: this.modal.params.personneId,
          bc_id: this.ftService.param()?.bc_id ?? null,
          installation_id,
          fonction_id,
          horairecode_id,
        });
      }
    }
  }
}
