import { Injectable, inject } from '@angular/core';
import { writeDate } from '#kit/fields/write';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { working } from '../../../common/working.ts';
import { Progress } from '../../../layout/progress.ts';
import { FtService } from '../service/ftService.ts';
import { type Feuille, type Jour, readyToLock } from './feuille.ts';
import { type Dossier, Gestion } from './gestion.ts';

interface Source {
  readonly horaire: boolean;
  readonly presence: boolean;
}
/** What a timesheet that is not ready can be made of, in the order of the buttons. */
interface Choix {
  readonly label: string;
  /** None: the manager begins with an empty timesheet. */
  readonly source?: Source;
}

/** What an employee's dialog is opened for. */
export interface Ouverture {
  /** The day; without one, the whole period. */
  readonly jour?: Jour;
  /** The hour that was tapped. */
  readonly hour?: number;
  /** To submit rows, not to change them. */
  readonly autorise: boolean;
}

/** Opens one employee's timesheet: the manager's editor, the calendar, and the employee's own dialog. */
@Injectable()
export class Edition {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly ftService = inject(FtService);
  private readonly gestion = inject(Gestion);
  private readonly progress = inject(Progress);
  /** A timesheet is being opened, edited or read again. */
  readonly work = working();

  gotoPlanif({ id }: Dossier): Promise<void> {
    return this.progress.during(this.gestion.setSelectedFt(id));
  }

  /** Has a manager correct and approve a timesheet, once it holds what her employee has submitted. */
  async editPopup(dossier: Dossier): Promise<void> {
    await this.work(async () => {
      await this.progress.during(this.gestion.loadFt(dossier.id));
      if (!(await this.showMessageFtNotValid(dossier))) return;
      const { FtPopupEditModal } = await import('../saisie/ftPopupEditModal.ts');
      const params = { gestion: this.gestion, dossier };
      const window = { allowResize: true, windowClass: 'ft-popup-edit-modal' };
      await this.common.showUibModal(FtPopupEditModal, params, window);
      await this.gestion.loadSommaires(dossier.id);
    });
  }

  /** Has an employee change or submit her own timesheet. All rows submitted: only the final submission is missing. */
  async editFtDialog(ouverture: Ouverture): Promise<void> {
    const { gestion } = this;
    const dossier = gestion.selectedFt();
    if (!dossier || gestion.isManager()) return;
    const [start, end] = [writeDate(gestion.periode().start), writeDate(gestion.periode().end)];
    if (
      ouverture.autorise &&
      this.canSubmit() &&
      (await this.submit(
        dossier,
        `Vous avez soumis toutes les transactions de votre feuille de temps pour la période du ${start} au ${end}.`,
      ))
    )
      return;
    const { EditFtDialog } = await import('../saisie/editFtDialog.ts');
    const params = { gestion, dossier, ...ouverture };
    const saved = await this.common.showUibModal(EditFtDialog, params, { forceFullscreen: true });
    if (!saved) return;
    await gestion.reload();
    if (this.canSubmit()) {
      await this.submit(dossier, 'Vous avez soumis toutes les transactions de votre feuille de temps.');
    }
  }

  private canSubmit(): boolean {
    return readyToLock(this.gestion.feuille()) && !this.gestion.selectedFt()?.stats.locked;
  }

  /** Offers the final submission, after which the employee can change nothing more. False: she does not want it yet. */
  private async submit({ id }: Dossier, message: string): Promise<boolean> {
    const question = `${message} Voulez-vous effectuer la soumission finale ? Il vous sera impossible d'effectuer d'autres modifications. Assurez-vous que toutes vos journées de travail ont été soumises pour la période de paie.`;
    if (!(await this.confirmDialog.agrees(question, 'Soumettre'))) return false;
    const periode = this.gestion.periode();
    const isAsRead = await this.ftService.isAsRead(id, periode);
    const locked = isAsRead && (await this.progress.during(this.ftService.lockFt(id, periode)));
    await this.gestion.reload();
    if (isAsRead && !locked) {
      await this.confirmDialog.show('Une erreur est survenue lors de la soumission de la feuille de temps.');
    }
    return true;
  }

  /** Whether a timesheet can be edited now. One that its employee has not finished can be completed before. */
  private async showMessageFtNotValid(dossier: Dossier): Promise<boolean> {
    const question = questionOf(this.gestion.feuilleDe(dossier.id), !!dossier.stats.locked);
    if (!question) return true;
    const [ok, other, other2] = question.choix;
    const answer = await this.confirmDialog.show({
      title: 'Confirmation',
      message: question.message,
      okLabel: ok?.label,
      otherLabel: other?.label,
      other2Label: other2?.label,
      cancelLabel: 'Annuler',
    });
    if (answer === 'cancel') return false;
    const { source } = { ok, other, other2 }[answer]!;
    if (source) await this.progress.during(this.autoComplete(dossier, source));
    if (source?.presence) await this.ftService.tellSansDepart(dossier.id, this.gestion.periode());
    return true;
  }

  /** Has the server complete a timesheet and submit it. */
  private async autoComplete({ id }: Dossier, source: Source): Promise<void> {
    const { gestion } = this;
    await this.ftService.loadDefaultFtData(id, gestion.periode(), source);
    await gestion.loadFt(id);
    const days = gestion.feuilleDe(id).weeks.flatMap((week) => week.days);
    if (days.some(({ ftEmployes, fts }) => ftEmployes.length && !fts.length)) {
      if (!(await this.ftService.lockFt(id, gestion.periode()))) {
        throw new Error("La feuille de temps n'a pas pu être soumise.");
      }
      await gestion.loadFt(id);
    }
    await gestion.loadSommaires(id);
  }
}

/**
 * What to ask before a manager edits a timesheet; nothing when its employee has submitted all of it. Until the final
 * submission her hours are not in the official timesheet: the manager would correct and approve an empty one.
 */
function questionOf(
  { weeks, total }: Feuille,
  isLocked: boolean,
): { readonly message: string; readonly choix: readonly Choix[] } | null {
  const isWhole =
    isLocked || weeks.every(({ days }) => days.every((day) => day.fts.length || !day.totalPresenceHisto));
  const isStarted = weeks.every(({ ftEmployeStarted }) => ftEmployeStarted) || total !== 0;
  if (isStarted) {
    if (isWhole && weeks.every(({ ftEmployeApprouved }) => ftEmployeApprouved)) return null;
    return {
      message:
        "L'employé n'a pas soumis complètement sa feuille de temps. Il est possible de soumettre automatiquement la feuille de temps de l'employé. ATTENTION: L'employé ne pourra plus modifier ces journées.",
      choix: [
        { label: "Copier la feuille de temps de l'employé", source: { horaire: false, presence: false } },
      ],
    };
  }
  const horaire = weeks.some(({ hasHoraires }) => hasHoraires);
  const presence = weeks.some(({ hasPuces }) => hasPuces);
  const message = weeks.some(({ ftEmployeStarted }) => ftEmployeStarted)
    ? "L'employé n'a pas terminé sa feuille de temps."
    : "L'employé n'a pas débuté sa feuille de temps.";
  if (!horaire && !presence) return { message, choix: [{ label: 'Créer une feuille de temps vide' }] };
  const sources = [horaire && 'de son horaire', presence && 'de ses présences'].filter(Boolean);
  return {
    message: `${message} Il est possible de compléter automatiquement la feuille de temps de l'employé en fonction ${sources.join(' ou ')}. ATTENTION : L'employé ne pourra plus modifier ces journées.`,
    choix: [
      ...(horaire ? [{ label: 'Horaire', source: { horaire: true, presence: false } }] : []),
      ...(presence ? [{ label: 'Présences', source: { horaire: false, presence: true } }] : []),
      { label: 'Feuille de temps vide' },
    ],
  };
}
