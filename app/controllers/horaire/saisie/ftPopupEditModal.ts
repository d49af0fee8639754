import { NgTemplateOutlet } from '@angular/common';
import { Component, ViewEncapsulation, computed, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatCheckbox } from '@angular/material/checkbox';
import { exportation, statutFt, typeFt } from '#domain/entities/codes';
import { banquesEnErreur, messageBanques } from '#domain/rules/banques';
import { erreursDe } from '#domain/rules/feuilleTemps';
import { readJson, writeStored } from '#bridge/storage';
import { live } from '#kit/entities/live';
import { onDay } from '#kit/fields/onDay';
import { writeDate, writeTime } from '#kit/fields/write';
import { Icon } from '#kit/icons/icon';
import { Dots } from '#kit/loading/dots';
import { html } from '#kit/markup/markup';
import { media } from '#kit/media/media';
import { Choices } from '../../../common/choices.ts';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { minutesToHours } from '../../../common/texts.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { CartesBanques } from '../banques/cartesBanques.ts';
import type { Jour } from '../ft/feuille.ts';
import type { Dossier, Gestion } from '../ft/gestion.ts';
import { showJournee } from '../ft/journee.ts';
import { showSommaire } from '../ft/sommaire.ts';
import { couleursDe } from '../service/couleurs.ts';
import { FtService } from '../service/ftService.ts';
import { FtEditNoteModal } from './ftEditNoteModal.ts';
import { type LigneFt, aExporter, isLibre } from './ligne.ts';
import { RangeeFt } from './rangeeFt.ts';
import { SaisieFt } from './saisie.ts';

interface Options {
  readonly verifPlanifType: 'horaire' | 'presence';
  readonly verifHourType: 'start_end' | 'numeric';
}

const exportations: Readonly<Record<number, string>> = {
  [exportation.demandee]: 'En attente',
  [exportation.faite]: 'Exportée',
  [exportation.changeeDepuis]: 'Exp. (mod.)',
};

/** One employee's official timesheet of a pay period, as its manager corrects and approves it. */
@Component({
  selector: 'app-ft-popup-edit-modal',
  templateUrl: './ftPopupEditModal.html',
  styleUrl: './ftPopupEditModal.scss',
  encapsulation: ViewEncapsulation.None,
  imports: [
    CartesBanques,
    Dots,
    Icon,
    MatButton,
    MatCheckbox,
    MatIconButton,
    ModalFrame,
    NgTemplateOutlet,
    RangeeFt,
  ],
})
export class FtPopupEditModal {
  readonly modal = inject<Modal<{ readonly gestion: Gestion; readonly dossier: Dossier }, boolean>>(Modal);
  private readonly choices = inject(Choices);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly ftService = inject(FtService);
  private readonly installationId = inject(Security).getInstallationId();

  private readonly gestion = this.modal.params.gestion;
  private readonly personne = this.modal.params.dossier.personne;
  protected readonly title = this.personne.nomcomplet;
  private readonly periode = this.gestion.periode();
  protected readonly fonctions = this.ftService.getFonctions(this.personne.id);

  protected readonly locked = computed(
    () => !!this.modal.params.dossier.stats.locked && !this.gestion.isManager(),
  );
  protected readonly options = signal<Options>(readOptions());
  protected readonly isHoraire = computed(() => this.options().verifPlanifType === 'horaire');
  protected readonly isPlage = computed(() => this.options().verifHourType === 'start_end');
  protected readonly showDetail = signal(true);
  protected readonly isWide = media('(min-width: 992px)');
  protected readonly isSmall = media('(max-width: 599.98px)');

  protected readonly saisie = new SaisieFt({
    personne: this.personne,
    periode: this.periode,
    type_ft: typeFt.officielle,
  });
  protected readonly feuille = live(() => this.gestion.feuilleDe(this.personne.id));
  protected readonly banques = live(() =>
    this.ftService.getPersonneBanqueSync(this.personne.id, this.periode),
  );
  /** Every day on which something is noted or could be missing. */
  protected readonly jours = computed(() => {
    const lignes = Map.groupBy(this.saisie.lignes(), ({ row }) => writeDate(row.start_time!));
    return this.feuille()
      .weeks.flatMap(({ days }) => days)
      .map((jour) => ({ jour, lignes: lignes.get(jour.date) ?? [] }))
      .filter(
        ({ jour, lignes }) => lignes.length || !jour.isWeekend || jour.horaires.length || jour.puces.length,
      );
  });
  /** Payroll has some of the rows: each says which. */
  protected readonly transfertFact = computed(() => !this.saisie.rows().every(isLibre));
  protected readonly columnCount = computed(() => (this.isPlage() ? 9 : 8) + (this.transfertFact() ? 1 : 0));

  protected readonly couleursDe = couleursDe;
  protected readonly erreursDe = erreursDe;
  protected readonly isLibre = isLibre;
  protected readonly minutesToHours = minutesToHours;

  /** What was planned for the day, or what the badge told of it. */
  protected verification({ horaires, puces, totalHoraire, totalPuce }: Jour): string {
    const times = this.isHoraire()
      ? horaires.map(({ debut, fin }) => [debut, fin])
      : puces.map(({ start_time, end_time }) => [start_time, end_time]);
    if (!times.length) return '';
    if (!this.isPlage()) return minutesToHours(this.isHoraire() ? totalHoraire : totalPuce);
    return [writeTime(times[0]![0]), writeTime(times.at(-1)![1])].join(times.length === 1 ? '-' : ' .. ');
  }

  protected showJournee(jour: Jour): void {
    void showJournee(this.confirmDialog, jour, this.isHoraire() ? 'horaires' : 'puces', true);
  }

  protected exportationDe(ligne: LigneFt): string {
    return exportations[ligne.row.export ?? 0] ?? 'Non-exportée';
  }

  protected canEdit({ row }: LigneFt): boolean {
    return !this.locked() && row.statut === statutFt.comptee && !row.approuve_cpe;
  }

  protected canUndelete({ row }: LigneFt): boolean {
    return !this.locked() && row.statut !== statutFt.comptee && !row.approuve_cpe && isLibre(row);
  }

  protected setOptions(options: Partial<Options>): void {
    this.options.update((old) => ({ ...old, ...options }));
    writeStored('optionsFtEditName', JSON.stringify(this.options()));
  }

  protected toggleVerifPlanifType(): void {
    this.setOptions({ verifPlanifType: this.isHoraire() ? 'presence' : 'horaire' });
  }

  protected toggleVerifHourType(): void {
    this.setOptions({ verifHourType: this.isPlage() ? 'numeric' : 'start_end' });
    this.saisie.load();
  }

  protected async add(): Promise<void> {
    const { start: min, end: max } = this.periode;
    const date = await this.choices.selectDate({ title: 'Date', date: min, min, max });
    if (date) this.addPresenceFt(new Date(date.setHours(0, 0, 0, 0)));
  }

  /** A row like the first one, else as the employee usually works; open as long as the installation is. */
  protected addPresenceFt(start_time: Date): void {
    this.showDetail.set(true);
    if (!this.isPlage()) this.setOptions({ verifHourType: 'start_end' });
    const [first] = this.saisie.rows();
    const installation_id = first ? first.installation_id : this.installationId;
    this.datacontext.presence_ft.create({
      start_time,
      type_ft: typeFt.officielle,
      personne_id: this.personne.id,
      bc_id: this.personne.bc_id,
      pause_non_remu: 0,
      horairecode_id: first ? first.horairecode_id : (this.ftService.param()?.horairecode_default_id ?? null),
      installation_id,
      fonction_id: first ? first.fonction_id : this.ftService.getFonctionUsuelle(this.personne.id),
      ...this.heuresOuvertes(start_time, installation_id),
    });
    this.saisie.load();
  }

  protected change({ row }: LigneFt): void {
    aExporter(row, this.saisie.rows());
  }

  protected toggleApprobation({ row }: LigneFt): void {
    row.approuve_cpe = !row.approuve_cpe;
  }

  protected approve(approuve_cpe: boolean): void {
    for (const row of this.saisie.rows()) row.approuve_cpe = approuve_cpe;
    this.showDetail.set(true);
  }

  protected showErrors({ row }: LigneFt): void {
    const messages = erreursDe(row).map((message) => html`${message}<br />`);
    void this.confirmDialog.show({ message: html`${messages}`, okLabel: 'OK' });
  }

  protected async note(ligne: LigneFt): Promise<void> {
    const { note_cpe, note_employe } = ligne.row;
    const note = await this.common.showUibModal(FtEditNoteModal, {
      note: note_cpe,
      readonly: this.locked(),
      note2Readonly: note_employe,
      note2ReadonlyTitle: "Note de l'employé",
    });
    if (note === undefined || note === (note_cpe ?? '')) return;
    ligne.row.note_cpe = note;
    this.change(ligne);
  }

  protected showSommaire(): void {
    void showSommaire(this.common, this.feuille());
  }

  /** Sends all changes of this timesheet together, once nothing speaks against them; until then the editor stays open. */
  protected async save(): Promise<void> {
    const rows = this.saisie.rows();
    if (rows.some((row) => erreursDe(row).length)) {
      await this.confirmDialog.show({ message: 'Une ou plusieurs erreurs sont présentes.', okLabel: 'OK' });
      return;
    }
    const banques = rows.some(({ approuve_cpe }) => approuve_cpe) ? banquesEnErreur(this.banques()) : [];
    if (banques.length) {
      const more = ' Vous pouvez consulter le solde des banques en cliquant sur le bouton sommaire.';
      await this.confirmDialog.show({ message: messageBanques(banques, more), okLabel: 'OK' });
      return;
    }
    if (await this.saisie.save()) this.modal.close(true);
  }

  protected readonly cancel = (): void => {
    this.saisie.cancel();
    this.modal.close(false);
  };

  private heuresOuvertes(day: Date, installationId: number | null) {
    const at = (time: Date | null | undefined) => onDay(day, time);
    if (!installationId) return { debut: at(new Date(2000, 0, 1, 7)), fin: at(new Date(2000, 0, 1, 15)) };
    const installation = this.datacontext.installation.getLocalById(installationId);
    const [debut, fin] = [installation?.heure_ouvertureDateTime, installation?.heure_fermetureDateTime];
    return debut && fin ? { debut: at(debut), fin: at(fin) } : { debut: null, fin: null };
  }
}

function readOptions(): Options {
  const stored = readJson<Options>('optionsFtEditName');
  if (!stored) return { verifPlanifType: 'horaire', verifHourType: 'start_end' };
  const { verifPlanifType = 'presence', verifHourType = 'start_end' } = stored;
  return { verifPlanifType, verifHourType };
}
