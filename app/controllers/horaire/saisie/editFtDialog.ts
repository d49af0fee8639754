import { Component, computed, inject } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatMenu, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import { statutFt, typeFt } from '#domain/entities/codes';
import { banquesEnErreur } from '#domain/rules/banques';
import { seTouchent } from '#domain/rules/durees';
import { copieHoraire, copiePresence, seuleFonction } from '#domain/rules/feuilleTemps';
import { live } from '#kit/entities/live';
import { markDeleted } from '#kit/entities/saves';
import { Field } from '#kit/fields/field';
import { writeDate, writeDay } from '#kit/fields/write';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { minutesToHours } from '../../../common/texts.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { ErreursBanques } from '../banques/erreursBanques.ts';
import type { Ouverture } from '../ft/edition.ts';
import type { Dossier, Gestion } from '../ft/gestion.ts';
import { FtService } from '../service/ftService.ts';
import { type Ft } from '../service/temps.ts';
import { type LigneFt, aExporter, isLibre } from './ligne.ts';
import { type Champ, RangeeFt } from './rangeeFt.ts';
import { SaisieFt } from './saisie.ts';
import { validateTransaction } from './soumission.ts';

type Params = Ouverture & { readonly gestion: Gestion; readonly dossier: Dossier };

/** An employee's own timesheet: she changes the rows of a day, or submits those of a day or of the whole period. */
@Component({
  selector: 'app-edit-ft-dialog',
  templateUrl: './editFtDialog.html',
  styleUrl: './editFtDialog.scss',
  imports: [
    Field,
    Icon,
    MatButton,
    MatCheckbox,
    MatIconButton,
    MatMenu,
    MatMenuItem,
    MatMenuTrigger,
    ModalFrame,
    RangeeFt,
  ],
})
export class EditFtDialog {
  readonly modal = inject<Modal<Params, boolean>>(Modal);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly ftService = inject(FtService);
  private readonly installationId = inject(Security).getInstallationId();

  private readonly gestion = this.modal.params.gestion;
  private readonly personne = this.modal.params.dossier.personne;
  private readonly jour = this.modal.params.jour;
  protected readonly autorise = this.modal.params.autorise;
  protected readonly locked = !!this.modal.params.dossier.stats.locked;
  protected readonly fonctions = this.ftService.getFonctions(this.personne.id);
  private readonly seuleFonction = seuleFonction(this.fonctions.map(({ id }) => id));
  protected readonly title = [this.jour?.date, this.personne.nomcomplet].filter(Boolean).join(' - ');

  protected readonly saisie = new SaisieFt({
    personne: this.personne,
    type_ft: typeFt.employe,
    periode: this.gestion.periode(),
    shown: this.jour && { start: this.jour.jour, end: this.jour.jour },
  });
  protected readonly feuille = live(() => this.gestion.feuilleDe(this.personne.id));
  /** The day, or each day of the period that has rows. */
  protected readonly jours = computed(() =>
    this.feuille()
      .weeks.flatMap(({ days }) => days)
      .map((jour) => ({
        jour,
        lignes: this.saisie.lignes().filter(({ row }) => writeDate(row.start_time!) === jour.date),
      }))
      .filter(({ jour, lignes }) => (this.jour ? jour.date === this.jour.date : lignes.length)),
  );
  protected readonly canCopy = computed(
    () =>
      !!this.jour &&
      !this.autorise &&
      !this.locked &&
      !this.saisie.rows().some(({ approuve_employe }) => approuve_employe),
  );

  protected readonly isLibre = isLibre;
  protected readonly minutesToHours = minutesToHours;
  protected readonly writeDay = writeDay;

  protected canEdit({ row }: LigneFt, toRestore = false): boolean {
    const isOpen = !this.autorise && !this.locked && !row.approuve_employe;
    return isOpen && (row.statut === statutFt.comptee) !== toRestore;
  }

  protected change({ row }: LigneFt, champ: Champ): void {
    if (champ !== 'pause') aExporter(row);
  }

  /** One hour from the one that was tapped; the day's last one ends with it. */
  protected add(): void {
    const { hour } = this.modal.params;
    const start_time = this.jour!.jour;
    const at = (hours: number, minutes = 0) => new Date(new Date(start_time).setHours(hours, minutes));
    const [first] = this.saisie.rows();
    this.datacontext.presence_ft.create({
      start_time,
      type_ft: typeFt.employe,
      personne_id: this.personne.id,
      bc_id: this.personne.bc_id,
      pause_non_remu: 0,
      debut: hour === undefined ? null : at(hour),
      fin: hour === undefined ? null : hour < 23 ? at(hour + 1) : at(23, 59),
      horairecode_id: first?.horairecode_id ?? null,
      installation_id: first ? first.installation_id : this.installationId,
      fonction_id: first ? first.fonction_id : this.ftService.getFonctionUsuelle(this.personne.id),
    });
    this.saisie.load();
  }

  protected async copyHoraire(): Promise<void> {
    const horaires = this.jours()[0]?.jour.horaires ?? [];
    const message = "La feuille de temps de la journée sera effacée et l'horaire prévu sera copié.";
    if (!horaires.length || !(await this.confirmDialog.agrees(message, "Copier l'horaire"))) return;
    this.replace(
      horaires.map((quart) =>
        copieHoraire(this.jour!.jour, quart, {
          horairecode_id: this.ftService.corrHorairecodeFt(quart.horairecode_id),
          fonction_id: this.seuleFonction,
        }),
      ),
    );
  }

  protected async copyPresence(): Promise<void> {
    const puces = this.jours()[0]?.jour.puces ?? [];
    const message = 'La feuille de temps de la journée sera effacée et les présences seront copiées.';
    if (!puces.length || !(await this.confirmDialog.agrees(message, 'Copier les présences'))) return;
    const codes = {
      horairecode_id: this.ftService.param()?.horairecode_default_id ?? null,
      fonction_id: this.seuleFonction,
    };
    this.replace(puces.map((puce) => copiePresence(this.jour!.jour, puce, codes)));
  }

  /** A submitted row can always be taken back; a row is submitted when it is whole and no bank forbids it. */
  protected toggleApprobation({ row }: LigneFt): void {
    if (this.locked) return;
    if (row.approuve_employe) row.approuve_employe = false;
    else if (this.canApprouve(row, true)) row.approuve_employe = true;
  }

  protected all(): void {
    let shows = true;
    for (const row of this.saisie.rows()) {
      if (this.canApprouve(row, shows)) row.approuve_employe = true;
      else shows = false;
    }
  }

  protected allUncheck(): void {
    for (const row of this.saisie.rows()) row.approuve_employe = false;
  }

  protected async save(): Promise<void> {
    if (this.locked) return this.modal.close(false);
    const isLeft = this.saisie.rows().some(({ approuve_employe }) => !approuve_employe);
    if (this.autorise && isLeft && !this.saisie.hasChanges()) {
      // Closed without a word, the dialog would let her believe that payroll gets these hours.
      const message = "Rien de nouveau n'est coché. Cochez les heures à soumettre, ou touchez « Tous ».";
      return void this.confirmDialog.show({ message, okLabel: 'OK' });
    }
    if (await this.saisie.save()) this.modal.close(true);
  }

  protected readonly cancel = (): void => {
    this.saisie.cancel();
    this.modal.close(false);
  };

  private canApprouve(row: Ft, shows: boolean): boolean {
    const message = validateTransaction(row);
    if (message) {
      if (shows) void this.confirmDialog.show({ title: 'Avertissement', message, okLabel: 'OK' });
      return false;
    }
    const banques = banquesEnErreur(
      this.ftService.getPersonneBanqueSync(this.personne.id, this.gestion.periode()),
    );
    if (banques.length && shows) {
      void this.common.showUibModal(ErreursBanques, banques, { forceFullscreen: true });
    }
    return !banques.length;
  }

  /** What payroll has stays, and its hours are not noted a second time. */
  private replace(copies: readonly ReturnType<typeof copieHoraire<Date>>[]): void {
    const rows = this.saisie.rows();
    for (const row of rows.filter(isLibre)) markDeleted(row as never);
    const kept = rows.filter((row) => !isLibre(row) && row.statut === statutFt.comptee);
    for (const copie of copies.filter((one) => !kept.some((row) => seTouchent(one, row)))) {
      this.datacontext.presence_ft.create({ ...copie, personne_id: this.personne.id });
    }
    this.saisie.load();
  }
}
