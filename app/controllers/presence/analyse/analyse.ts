/*
 * Shows the attendance of one week, or the compiled analysis of several weeks, and lets the user
 * change how it is counted and displayed. The choices live in signals; most changes end in the
 * activation's reload, which runs the load, and the load puts the server's answer into one signal
 * from which the groups and the chart are derived. That answer is emptied when the week or the
 * mode changes, so old figures never stand under new headings. The archive object is provided by
 * this component, so its polling stops when the page goes.
 */
import { Component, computed, inject, signal, untracked } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatButtonToggle, MatButtonToggleGroup } from '@angular/material/button-toggle';
import type { Entity } from '#domain/entities/index';
import type { Analyse as Reponse } from '#domain/rules/analysePresences';
import { plusDays } from '#domain/rules/cycle';
import { ChartView } from '#kit/chart/chart';
import { live } from '#kit/entities/live';
import { readDate } from '#kit/fields/read';
import { writeDate, writeDateTime } from '#kit/fields/write';
import { ChoiceMenu } from '#kit/fields/choiceMenu';
import { Tools } from '#kit/grid/tools';
import { EmptyIcon } from '#kit/icons/emptyIcon';
import { Icon } from '#kit/icons/icon';
import { media } from '#kit/media/media';
import { houseTime } from '#kit/timing/house';
import { Common } from '../../../common/common.ts';
import { config } from '../../../common/config.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { getMonday } from '../../../common/dates.ts';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { once } from '../../../layout/once.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { DesktopLink } from '../../../services/desktopLink.ts';
import { orTell, tellFailure } from '../../../services/failure.ts';
import { WeekFilter, type WeekRange } from '../../../services/filters/weekFilter.ts';
import { Security } from '../../../services/security.ts';
import { AnalyseService } from './analyseService.ts';
import { Archive } from './archive.ts';
import { CarteEducatrices } from './carteEducatrices.ts';
import { ComptageModal } from './comptageModal.ts';
import { DeclarationModal } from './declarationModal.ts';
import { DetailArchiveModal } from './detailArchiveModal.ts';
import { DetailModal } from './detailModal.ts';
import { EducatriceModal } from './educatriceModal.ts';
import { GrilleTranches, type TrancheChoisie } from './grilleTranches.ts';
import {
  archive,
  comptageDe,
  enOptions,
  choicesOf,
  modeAffichages,
  parGroupes,
  readOptions,
  saveOptions,
  sommaire,
  typeAffichages,
} from './options.ts';
import { PanneauArchive } from './panneauArchive.ts';
import { SemainesModal } from './semainesModal.ts';
import { estEducatrices, graphique, montreRequises, type Vue } from './tranches.ts';

/** The children of each time slot against the educators that the law asks for. */
@Component({
  selector: 'app-analyse',
  templateUrl: './analyse.html',
  styleUrls: ['./carte.scss', './analyse.scss'],
  providers: [Archive],
  imports: [
    CarteEducatrices,
    ChartView,
    ChoiceMenu,
    DesktopLink,
    EmptyIcon,
    GrilleTranches,
    Icon,
    MatButton,
    MatButtonToggle,
    MatButtonToggleGroup,
    PanneauArchive,
    Tools,
    WeekFilter,
  ],
})
export class AnalysePresences {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly security = inject(Security);
  private readonly service = inject(AnalyseService);
  protected readonly archive = inject(Archive);

  private readonly params = this.navigation.current().params;
  /** Opened from the children's schedule: this device's own choices stay as they are. */
  private readonly isFromHoraire = this.params['source'] === 'horaire';
  protected readonly isBureau = config.isBureau;
  protected readonly isMedium = media('(min-width: 768px)');
  protected readonly modes = choicesOf(modeAffichages);
  protected readonly types = choicesOf(typeAffichages);

  /**
   * The choices kept on this device, except that the page opened from the schedule starts in the
   * mode by groups.
   */
  private readonly options = signal({
    ...readOptions(),
    ...(this.isFromHoraire && { selectedModeAffichage: parGroupes }),
  });
  /**
   * The stored choice is an index into the list; one that no longer exists falls back to the first
   * mode. The type below does the same.
   */
  protected readonly mode = computed(
    () => modeAffichages[this.options().selectedModeAffichage] ?? modeAffichages[0],
  );
  protected readonly type = computed(
    () => typeAffichages[this.options().selectedTypeAffichage] ?? typeAffichages[0],
  );
  protected readonly isArchive = computed(() => this.mode().id === archive);
  protected readonly isSommaire = computed(() => this.mode().id === sommaire);
  protected readonly sommaireRatio = signal(0);
  /**
   * Starts at the date in the address, or today in house time if there is none that can be read.
   */
  protected readonly date = signal(readDate(this.params['start'] ?? '') ?? houseTime());
  protected readonly downloading = signal(false);

  /**
   * Null means there is nothing to show yet: during a change of week or mode, or while an archive
   * is not ready.
   */
  protected readonly reponse = signal<Reponse | null>(null);
  /**
   * The "T" in place of the space gives the usual ISO form of date and time. Each load sets it
   * again.
   */
  private readonly maintenant = signal(writeDateTime(houseTime()).replace(' ', 'T'));
  private readonly comptage = live(() => comptageDe(this.datacontext.user_option.getLocal()));
  /**
   * An archive uses the interval of its own settings, undefined until they are loaded. Otherwise
   * only an exact 5 gives 5, and everything else gives 15, so a stored 10 is shown as 15.
   */
  protected readonly interval = computed(() =>
    this.isArchive()
      ? this.archive.reglages()?.presenceMinute
      : this.comptage().intervalMinute === 5
        ? 5
        : 15,
  );
  protected readonly vue = computed<Vue>(() => ({
    mode: this.mode().id,
    isRequises: this.type().id === 1,
    sommaireRatio: this.sommaireRatio(),
    cible: this.archive.reglages()?.cibleSemaine ?? 0,
    maintenant: this.maintenant(),
  }));
  /**
   * The sort makes a copy, since sorting in place would reorder the array held by the answer.
   */
  protected readonly groupes = computed(() =>
    (this.reponse()?.Regroupements ?? []).toSorted((a, b) => a.Order - b.Order),
  );
  /**
   * Built only for the summary on a screen of at least 768 pixels, and only once an answer is
   * there; otherwise null.
   */
  protected readonly chart = computed(() => {
    const reponse = this.reponse();
    return this.isSommaire() && this.isMedium() && reponse ? graphique(reponse) : null;
  });
  protected readonly requise = live(() =>
    this.datacontext.presence_histo.getAllEducatriceRequiseLocalSync(this.security.getInstallationId()),
  );
  /**
   * In an archive the educators appear only when they are counted as declared, which is mode 0,
   * and not during a compilation. Without settings the comparison with 0 fails, so they stay
   * hidden.
   */
  protected readonly showsEducatrices = computed(
    () =>
      this.isSommaire() ||
      (this.isArchive() && !this.archive.inProgress() && this.archive.reglages()?.modeEducatrice === 0),
  );
  protected readonly estEducatrices = estEducatrices;
  protected readonly montreRequises = montreRequises;

  protected readonly activation = activate({
    title: 'Analyse des présences',
    autosave: this.isFromHoraire,
    showOfflineMode: false,
    load: (force) => this.load(force),
    // The header offers the way back in place of the menus.
    ...(this.isFromHoraire && { editMode: true, back: () => this.backToHoraire() }),
  });

  /**
   * Another mode needs another answer, hence the reload; remembering comes first because the load
   * reads the mode from the options.
   */
  protected selectModeAffichage(mode: number): void {
    this.remember({ selectedModeAffichage: mode });
    void this.activation.reload();
  }

  /**
   * No reload here: the view is recomputed from the new type, and the next load sends it.
   */
  protected selectTypeAffichage(type: number): void {
    this.remember({ selectedTypeAffichage: type });
  }

  protected showWeek({ start, mustLoad }: WeekRange): void {
    // Weeks are compared by their Monday, so moving from Monday 12 to Wednesday 14 January 2026
    // asks for nothing new.
    if (!mustLoad || this.lundi(start) === untracked(() => this.lundi())) return;
    this.date.set(start);
    // A week that does not come leaves no other one under its dates.
    this.reponse.set(null);
    void this.activation.reload();
  }

  protected async showOptions(): Promise<void> {
    await this.common.showUibModal(ComptageModal, {
      comptage: untracked(this.comptage),
      affichage: this.options(),
      // The display choices stay on this device, while the counting choices are written to the
      // user's own option record and saved. The result of that save is returned to the modal.
      apply: async (comptage, affichage) => {
        this.remember(affichage!);
        const option = this.datacontext.user_option.getOwn();
        Object.assign(option, enOptions(comptage));
        return this.datacontext.saveOrGiveUp([option]);
      },
    });
    // The counting choices are sent with the analysis, so the figures have to be fetched again.
    await this.activation.reload();
  }

  protected async showOptionsArchive(): Promise<void> {
    await this.common.showUibModal(ComptageModal, {
      comptage: untracked(() => this.archive.comptage()),
      // These choices only change the settings held in memory. They reach the server when an
      // analysis is asked for, so there is nothing to wait for and the answer is true at once.
      apply: async (comptage) => {
        this.archive.setComptage(comptage);
        return true;
      },
    });
  }

  protected async showDetail({ jour, tranche, groupe }: TrancheChoisie): Promise<void> {
    // Keeps the day alone: "2026-01-12T00:00:00" becomes "2026-01-12".
    const date = jour.Date.slice(0, 10);
    const { Time: minutes, TimeDesc: heure } = tranche;
    if (this.isArchive()) {
      // The request is handed over as a function and has not started yet; the modal receives it to
      // run. The same holds for the weekly detail below.
      const load = () => this.service.getDetailArchive(date, minutes);
      return void (await this.common.showUibModal(DetailArchiveModal, { heure, load }));
    }
    const vue = { mode: this.mode().id, type: this.type().id };
    const slot = { date, minutes, groupeId: groupe.Id };
    const load = () => this.service.getDetail(slot, vue, this.comptage());
    await this.common.showUibModal(DetailModal, { titre: `${jour.DayDesc}, ${heure}`, load });
  }

  protected readonly downloadReport = once(async () => {
    const address = this.service.reportAddress(this.lundi(), this.mode().id, this.type().id, this.comptage());
    this.downloading.set(true);
    try {
      const done = this.datacontext.documents.openDownloadFile({ url: address });
      await orTell(this.confirmDialog, "Le rapport n'a pas pu être téléchargé", done);
    } finally {
      // Runs after a failure too, or the page would go on showing a download.
      this.downloading.set(false);
    }
  });

  protected readonly addPresenceEducatriceRequise = once(async () => {
    const installation = this.datacontext.installation.base.getLocalById(this.security.getInstallationId()!);
    // Without an answer, or without these fields in it, the day runs from 420 to 1080 minutes,
    // which is 7:00 to 18:00 counted from midnight.
    const { startMinutes = 420, endMinutes = 1080 } = this.reponse() ?? {};
    const isDeclared = await this.common.showUibModal(DeclarationModal, {
      startMinutes,
      endMinutes,
      ouverture: installation?.heure_ouverture,
      isCompiling: this.archive.inProgress(),
    });
    if (isDeclared) await this.activation.reload();
  });

  protected async editEducatriceRequise(heure: Entity<'presence_educatrice_requise_heure'>): Promise<void> {
    if (await this.common.showUibModal(EducatriceModal, { heure })) await this.activation.reload();
  }

  /** `first`: no analysis stands yet. */
  protected async selectWeek(first: boolean): Promise<void> {
    // The settings must already be loaded here, as the assertion takes null out of the type
    // without checking.
    const reglages = untracked(this.archive.reglages)!;
    const chosen = await this.common.showUibModal(SemainesModal, { reglages, first });
    // The modal has three outcomes: the word for deletion, nothing when it is left, or values to
    // lay over the settings.
    if (chosen === 'supprimer') return this.deleteAnalyse();
    if (!chosen) return;
    try {
      // The chosen values win over the settings they are spread onto. A failure ends the method
      // below, so the answer on screen stays and no polling starts.
      await this.service.activateAnalyse({ ...reglages, ...chosen });
    } catch (error) {
      return tellFailure(this.confirmDialog, "L'analyse n'a pas pu être demandée", error);
    }
    this.reponse.set(null);
    // The first check is made at once and fetches the new status; the page reloads when the
    // compilation has ended, whether ready or failed.
    this.archive.follow(() => void this.activation.reload());
  }

  protected readonly deleteAnalyse = once(async () => {
    try {
      await this.service.deleteAnalyse();
      await this.activation.reload();
    } catch (error) {
      await tellFailure(this.confirmDialog, "L'analyse n'a pas pu être supprimée", error);
    }
  });

  private async load(forceRemote: boolean): Promise<void> {
    // A poll still running could otherwise call for another reload in the middle of this one. It
    // is started again at the end if it is still needed.
    this.archive.stop();
    const { installation, presence_histo, user_option } = this.datacontext;
    // All four must be there before going on: the counting choices come from the user's options,
    // and the archive's settings decide the branch below. If one fails, the whole load fails and
    // no analysis is asked for. The educators required are fetched from the server each time,
    // whatever the caller wanted.
    await Promise.all([
      user_option.getAll({ forceRemote }),
      installation.getAll({ forceRemote }),
      presence_histo.getAllEducatriceRequise({ forceRemote: true }),
      this.archive.load(),
    ]);
    this.maintenant.set(writeDateTime(houseTime()).replace(' ', 'T'));
    // Read after the wait, so a choice made meanwhile counts, and untracked, so that these reads
    // create no dependency for a caller that tracks signals.
    const [mode, type, comptage] = untracked(
      () => [this.mode().id, this.type().id, this.comptage()] as const,
    );
    // Three cases: a weekly mode asks for its week, a ready archive asks for its whole span, and
    // any other archive shows nothing and is polled only while its status lies between 0 and 2.
    if (mode !== archive) {
      const date = untracked(() => this.lundi());
      this.reponse.set(await this.service.getAnalyse(date, mode, type, comptage));
    } else if (untracked(this.archive.isReady)) {
      this.reponse.set(await this.service.getArchive(untracked(this.archive.reglages)!, comptage));
    } else {
      this.reponse.set(null);
      if (untracked(this.archive.inProgress)) this.archive.follow(() => void this.activation.reload());
    }
  }

  /**
   * Names a week by its Monday. Without an argument it reads the date signal, which is why callers
   * wrap it in untracked where they want no dependency.
   */
  private lundi(date = this.date()): string {
    return writeDate(getMonday(date));
  }

  /**
   * Merges the given choices into the current ones. The mode is taken before the update, so that
   * afterwards the two can be compared; choosing the same mode again keeps the answer.
   */
  private remember(values: Partial<ReturnType<typeof readOptions>>): void {
    const before = untracked(this.mode);
    this.options.update((options) => ({ ...options, ...values }));
    // The rows of one mode mean nothing in another.
    if (untracked(this.mode) !== before) this.reponse.set(null);
    if (!this.isFromHoraire) saveOptions(untracked(this.options));
  }

  private backToHoraire(): void {
    // The way back carries the week from Monday to Sunday, six days later: 12 to 18 January 2026,
    // for example.
    const monday = getMonday(untracked(this.date));
    this.navigation.go(`/horairee/stats/${writeDate(monday)}/${writeDate(plusDays(monday, 6))}`);
  }
}
