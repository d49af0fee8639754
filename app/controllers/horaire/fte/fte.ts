/*
 * Shows one employee's timesheet for the pay period that starts on the date in the route, and lets
 * her fill, copy, check and submit it. The load step reads the parameters first and then the rows
 * through FtService; loadGridData turns what that service holds locally into the toutes signal,
 * from which the shown lines and the totals are computed. Actions that change the timesheet run
 * inside work, which reads rows and status again afterwards, so the grid does not depend on what
 * an action returns. The status decides whether the sheet is still open, and with it which lines
 * show and whether a new one is offered.
 */
import { Component, computed, inject, signal, untracked } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatMenu, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import { readStored, writeStored } from '#bridge/storage';
import { dayNumber, daysBetween, plusDays } from '#domain/rules/cycle';
import { joursEnDouble, messageEnDouble, seuleFonction } from '#domain/rules/feuilleTemps';
import { live } from '#kit/entities/live';
import { ChoiceField } from '#kit/fields/choice';
import { writeDate } from '#kit/fields/write';
import { EmptyIcon } from '#kit/icons/emptyIcon';
import { Icon } from '#kit/icons/icon';
import { media } from '#kit/media/media';
import { today } from '#kit/timing/house';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Navigation, routeParams } from '../../../common/navigation.ts';
import { minutesToHours } from '../../../common/texts.ts';
import { activate } from '../../../layout/activate.ts';
import { Progress } from '../../../layout/progress.ts';
import { Security } from '../../../services/security.ts';
import { CartesBanques } from '../banques/cartesBanques.ts';
import { type HeuresDefaut, type StatutJour, FtService } from '../service/ftService.ts';
import { FteAddLigneModal } from './fteAddLigneModal.ts';
import { FteModal, refusDe } from './fteModal.ts';
import { FteTransferLigneModal } from './fteTransferLigneModal.ts';
import { type JourLigne, type LigneFte, totauxPar, toutesLesLignes } from './lignesFte.ts';

/** An employee's own timesheet of a pay period: a line for each installation, function and code, a cell for each day. */
@Component({
  selector: 'app-fte',
  templateUrl: './fte.html',
  styleUrl: './fte.scss',
  host: { class: 'list-page' },
  imports: [
    CartesBanques,
    ChoiceField,
    EmptyIcon,
    Icon,
    MatButton,
    MatIconButton,
    MatMenu,
    MatMenuItem,
    MatMenuTrigger,
  ],
})
export class Fte {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly ftService = inject(FtService);
  private readonly progress = inject(Progress);
  private readonly security = inject(Security);
  private readonly personneId = this.security.getUserId()!;
  /**
   * The time part matters: a date with a time but no zone is parsed as local midnight, while a
   * bare date would be parsed as UTC and could land on the day before.
   */
  private readonly start = new Date(`${routeParams()['date']}T00:00`);

  /**
   * One week when pay_week is 1, two weeks otherwise, also while the parameters are not there yet.
   * The end is the last millisecond of the last day, so a two-week period that starts on the 1st
   * ends on the 14th at 23:59:59.999.
   */
  protected readonly periode = computed(() => {
    const days = this.ftService.param()?.pay_week === 1 ? 7 : 14;
    const end = plusDays(this.start, days - 1);
    end.setHours(23, 59, 59, 999);
    return { start: this.start, end };
  });
  protected readonly periodeDesc = computed(
    () => `${writeDate(this.periode().start)} au ${writeDate(this.periode().end)}`,
  );
  protected readonly fonctions = live(() => this.ftService.getFonctions(this.personneId));
  protected readonly installations = live(() => this.ftService.getInstallations());
  private readonly defaultTimes = signal<readonly HeuresDefaut[]>([]);
  protected readonly status = signal<StatutJour | null>(null);
  /**
   * An empty refusal means open, so a timesheet without any status counts as open too.
   */
  protected readonly isOpen = computed(() => !refusDe(this.status()));
  /** Only what will be submitted shows. */
  protected readonly modeValidate = signal(false);

  /**
   * The filters start from the ids kept in storage. An id that is no longer among the offered
   * choices finds no match below, and then filters nothing.
   */
  protected readonly optionInstallation = signal(idStored('fteIns'));
  protected readonly optionFonction = signal(idStored('fteFonc'));
  protected readonly choixInstallations = live(() =>
    this.installations().map(({ id, nom }) => ({ value: id!, text: nom ?? '' })),
  );
  protected readonly choixFonctions = live(() =>
    this.fonctions().map(({ id, description }) => ({ value: id!, text: description ?? '' })),
  );
  private readonly selectedInstallation = computed(() =>
    this.installations().find(({ id }) => id === this.optionInstallation()),
  );
  private readonly selectedFonction = computed(() =>
    this.fonctions().find(({ id }) => id === this.optionFonction()),
  );

  /** All lines, as they were when the timesheet was last read. */
  private readonly toutes = signal<readonly LigneFte[]>([]);
  /**
   * A line with hours shows whenever it passes the filters. An empty line shows only while the
   * sheet is open, outside the validation view, and if its code is still offered. For example, an
   * empty line with a withdrawn code is hidden, but the same line with one hour row stays visible.
   */
  protected readonly lignes = computed(() => {
    const [installation, fonction] = [this.selectedInstallation(), this.selectedFonction()];
    // Read untracked, so a change in the codes does not by itself recompute the lines; they take
    // the codes as they are when toutes, a filter or the mode changes.
    const offered = new Set(untracked(() => this.ftService.getHoraireCodesFiltered()).map(({ id }) => id));
    const needsHours = this.modeValidate() || !this.isOpen();
    return this.toutes().filter(
      (ligne) =>
        (!installation || ligne.installation_id === installation.id) &&
        (!fonction || ligne.fonction_id === fonction.id) &&
        (ligne.fteIds.length || (!needsHours && offered.has(ligne.horairecode_id))),
    );
  });
  /**
   * Summed over toutes, not over the filtered lines, so the totals stay those of the whole
   * timesheet whatever is selected.
   */
  protected readonly totaux = computed(() => [
    { titre: 'Installation(s)', totaux: totauxPar(this.toutes(), ({ installation_nom: nom }) => nom) },
    { titre: 'Fonction(s)', totaux: totauxPar(this.toutes(), ({ fonction_description: nom }) => nom) },
  ]);
  protected readonly banques = live(() =>
    this.ftService.getPersonneBanqueSync(this.personneId, this.periode()),
  );

  protected readonly correction = live(() => this.ftService.getCorrection(this.personneId, this.periode()));

  private readonly navigation = inject(Navigation);
  private readonly screen = activate({
    title: 'Feuilles de temps',
    autosave: true,
    showOfflineMode: false,
    editMode: true,
    load: () => this.load(),
    back: () => this.navigation.go('/gestiontemps'),
  });
  protected readonly loading = this.screen.loading;
  /** Her lines were read at least once. */
  protected readonly loaded = signal(false);
  protected readonly isWide = media('(min-width: 768px)');
  protected readonly minutesToHours = minutesToHours;

  /** All that she noted is looked over before it is submitted, whatever she had filtered. */
  protected validate(on: boolean): void {
    // Entering clears both filters without touching storage; leaving reads them back from there.
    // That is why this sets the signals directly instead of calling selectInstallation and
    // selectFonction, which would overwrite the remembered choice with null.
    this.modeValidate.set(on);
    this.optionInstallation.set(on ? null : idStored('fteIns'));
    this.optionFonction.set(on ? null : idStored('fteFonc'));
  }

  protected selectInstallation(id: number | null): void {
    this.optionInstallation.set(id);
    writeStored('fteIns', id === null ? null : String(id));
    // Not awaited, as it may wait for an answer in a dialog. The filter is set beforehand because
    // offerLigne looks at the lines left by the new selection.
    void this.offerLigne();
  }

  protected selectFonction(id: number | null): void {
    this.optionFonction.set(id);
    writeStored('fteFonc', id === null ? null : String(id));
    void this.offerLigne();
  }

  protected async copyPresence(): Promise<void> {
    // Copied presences need a function and a code to be noted under: the function comes from the
    // current filter, the code from the parameters. The function is asked for first when both are
    // absent.
    const fonctionId = this.selectedFonction()?.id;
    const horaireCodeId = this.ftService.param()?.horairecode_default_id;
    if (!fonctionId || !horaireCodeId) {
      await this.confirmDialog.show(
        fonctionId
          ? "Vous devez sélectionner un code de présence par défaut dans les paramètres de codes d'horaire."
          : 'Vous devez sélectionner une fonction pour copier les présences.',
      );
      return;
    }
    const message =
      "Vos présences n'ayant pas déjà été copiées dans votre feuille de temps seront copiées. Les journées ayant des transactions saisies manuellement ou provenant de l'horaire ne seront pas touchées.";
    if (!(await this.confirmDialog.agrees(message, 'OK'))) return;
    const periode = this.periode();
    await this.work(() =>
      this.ftService.copyPresences(this.personneId, { fonctionId, horaireCodeId }, periode),
    );
    // Whoever is at work has not left yet.
    const hier = plusDays(today(), -1);
    // The earlier of yesterday and the end of the period. In a period from the 1st to the 14th, on
    // the 10th the check stops at the 9th; on the 20th it stops at the 14th.
    const end = hier < periode.end ? hier : periode.end;
    await this.ftService.tellSansDepart(this.personneId, { ...periode, end });
  }

  protected async copyHoraire(): Promise<void> {
    const message =
      "Vos horaires n'ayant pas déjà été copiés dans votre feuille de temps seront copiés. Les journées ayant des transactions saisies manuellement ou provenant des présences ne seront pas touchées.";
    if (!(await this.confirmDialog.agrees(message, 'OK'))) return;
    await this.work(() => this.ftService.copyHoraires(this.personneId, this.periode()));
  }

  protected async addLigne(): Promise<void> {
    const choice = await this.common.showUibModal(FteAddLigneModal, this.choix());
    if (!choice) return;
    // The bc_id goes to the service as an argument of its own; what remains is just the
    // installation, function and code that identify the line.
    const { bc_id, ...combinaison } = choice;
    await this.work(() => this.ftService.addLigne(bc_id, this.personneId, combinaison));
  }

  protected async transferLigne(ligne: LigneFte): Promise<void> {
    const choice = await this.common.showUibModal(FteTransferLigneModal, { ...this.choix(), ligne });
    // The hours are passed by the ids of their rows, so the transfer concerns the rows the line
    // had when the grid was last built.
    if (choice) await this.work(() => this.ftService.transfer(ligne.fteIds, choice));
  }

  protected async editDay(ligne: LigneFte, jour: JourLigne): Promise<void> {
    await this.common.showUibModal(FteModal, {
      personneId: this.personneId,
      periode: this.periode(),
      ligne,
      jour,
      status: this.status(),
      defaults: this.defaultTimes(),
    });
    // The dialog saves by itself, and toutes is a snapshot that does not follow. An empty task is
    // enough to read everything again, whatever the dialog gave back.
    await this.work(() => undefined);
  }

  protected async deleteLigne({ id, fteIds }: LigneFte): Promise<void> {
    // A line can exist without hours, so the loss of hours is announced only when rows are
    // attached to it.
    const what = fteIds.length
      ? 'La ligne sélectionnée sera supprimée et toutes les heures inscrites seront supprimées.'
      : 'La ligne sélectionnée sera supprimée.';
    if (!(await this.confirmDialog.agrees(`${what} Voulez-vous poursuivre ?`))) return;
    await this.work(() => this.ftService.deleteLigne(id, fteIds));
    // Runs after the refresh in work, so it judges the lines that remain and can offer a new one
    // when the last visible line is gone.
    await this.offerLigne();
  }

  protected async submit(): Promise<void> {
    const periode = this.periode();
    if (!this.ftService.validateFt(this.personneId, periode)) return;
    // Compares whole days, because the period ends at 23:59:59.999: compared by time, a period
    // that ends today would count as lying in the future.
    const isFuture = dayNumber(periode.end) > dayNumber(today());
    const warning = isFuture ? ' Attention: La feuille de temps porte sur des jours futurs.' : '';
    // Days noted twice only add a warning to the question; they do not block the submission as
    // validateFt does.
    const jours = joursEnDouble(this.ftService.getFtEmploye(this.personneId, periode));
    const double = jours.length ? ` Attention: ${messageEnDouble(jours)}` : '';
    const message = `La feuille de temps sera soumise pour approbation. Vous ne pourrez plus y effectuer de modifications.${warning}${double} Voulez-vous poursuivre ?`;
    if (!(await this.confirmDialog.agrees(message, 'Soumettre'))) return;
    // When the stored timesheet is no longer the one she has read, nothing is locked. The grid is
    // refreshed instead, and she has to submit again after seeing it.
    if (!(await this.ftService.isAsRead(this.personneId, periode))) return this.work(() => undefined);
    // Set from inside the task because work returns nothing. If lockFt throws, the error leaves
    // this method after the refresh and the lines below do not run.
    let isLocked = false;
    await this.work(async () => {
      isLocked = await this.ftService.lockFt(this.personneId, periode);
    });
    if (isLocked) this.validate(false);
    else {
      await this.confirmDialog.show('Une erreur est survenue lors de la soumission de la feuille de temps.');
    }
  }

  private async load(): Promise<void> {
    const { ftService, personneId } = this;
    // Has to finish before periode is read: pay_week decides between 7 and 14 days, and the reads
    // below ask for exactly that range.
    await ftService.getParam();
    const periode = this.periode();
    // The reads run side by side, and only the first result is used here; keep getDefaulTimes
    // first in the list or times receives something else.
    const [times] = await Promise.all([
      ftService.getDefaulTimes(),
      ftService.getAllEducatriceFonction(),
      ftService.getAllFtLigne(),
      ftService.getAllFtEmploye(personneId, periode),
      ftService.getAllBanqueEmploye(),
      ftService.getAllHoraireEmploye(personneId, periode),
      ftService.getAllPresenceEmploye(personneId, periode),
      this.loadStatus(),
    ]);
    this.defaultTimes.set(times);
    // Works on the functions just read, so it has to stay after the reads above. The same goes for
    // isOpen, which needs the status.
    const fonction = seuleFonction(this.fonctions().map(({ id }) => id));
    if (this.isOpen())
      await ftService.addDefaultLigne(personneId, this.security.getInstallationId(), fonction);
    this.loadGridData();
    this.loaded.set(true);
    // Left unawaited so that loading ends without waiting for her answer.
    void this.offerLigne();
  }

  private async loadStatus(): Promise<void> {
    // Takes the first status given for the period's start, and null when there is none, which
    // leaves the sheet open.
    this.status.set((await this.ftService.status(this.start))[0] ?? null);
  }

  /** Does something with the timesheet, then shows it as it is now: also when that failed. */
  private async work(task: () => unknown): Promise<void> {
    // The cover is lifted once the new reads settle, even if they fail. An error from the task
    // still reaches the caller after the refresh, so code that follows an awaited work call runs
    // only on success. If the reads fail, their error takes its place and the grid keeps its
    // former lines.
    const uncover = this.progress.cover();
    try {
      await task();
    } finally {
      const rows = this.ftService.getAllFtEmploye(this.personneId, this.periode());
      await Promise.all([rows, this.loadStatus()]).finally(uncover);
      this.loadGridData();
    }
  }

  private loadGridData(): void {
    // Works without awaiting, on what the service already holds, so it must come after the reads
    // in load and work.
    const periode = this.periode();
    const lignes = this.ftService.getAllFtLigneLocalSync(this.personneId, periode);
    const fts = this.ftService.getFtEmploye(this.personneId, periode);
    const days = daysBetween(periode.start, periode.end);
    this.toutes.set(toutesLesLignes(lignes, days, fts, (id) => this.ftService.getLigneOrder(id)));
  }

  /** An empty timesheet begins with a line. */
  private async offerLigne(): Promise<void> {
    // Looks at the filtered lines, so a timesheet with lines elsewhere still gets the question.
    // Without any function a line could not be completed, and a closed sheet takes none.
    if (this.lignes().length || !this.fonctions().length || !this.isOpen()) return;
    const message =
      "Aucune ligne de feuille de temps n'est présente selon le filtre sélectionné. Voulez-vous ajouter une nouvelle ligne ?";
    if (await this.confirmDialog.agrees(message)) await this.addLigne();
  }

  /**
   * Starting values shared by the dialogs that add and transfer a line. The ids come from the
   * matched selection rather than the stored id, so a filter that matches nothing falls back to
   * her own installation and usual function.
   */
  private choix() {
    return {
      personneId: this.personneId,
      periode: this.periode(),
      installations: this.installations(),
      fonctions: this.fonctions(),
      installationId: this.selectedInstallation()?.id ?? this.security.getInstallationId(),
      fonctionId: this.selectedFonction()?.id ?? this.ftService.getFonctionUsuelle(this.personneId),
    };
  }
}

/**
 * A missing or unreadable value parses to NaN and becomes null, as does 0; "12" gives 12. Null
 * stands for no filter.
 */
const idStored = (key: 'fteIns' | 'fteFonc'): number | null => parseInt(readStored(key) ?? '') || null;
