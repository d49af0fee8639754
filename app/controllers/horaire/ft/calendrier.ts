import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { statutFt } from '#domain/entities/codes';
import { live } from '#kit/entities/live';
import { writeTime } from '#kit/fields/write';
import { Icon } from '#kit/icons/icon';
import { Tick } from '#kit/icons/tick';
import { media } from '#kit/media/media';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { minutesToHours } from '../../../common/texts.ts';
import { CartesBanques } from '../banques/cartesBanques.ts';
import { type Couleurs, couleursDe, vert } from '../service/couleurs.ts';
import { FtService } from '../service/ftService.ts';
import { type Case, heures } from './bande.ts';
import { Edition } from './edition.ts';
import type { Jour, Semaine } from './feuille.ts';
import { Gestion } from './gestion.ts';
import { showJournee } from './journee.ts';
import { showSommaire } from './sommaire.ts';

/** One of the stories that a day tells: what was planned, what the badge says, what was noted, what is official. */
interface Bande {
  readonly genre: 'horaires' | 'puces' | 'ftEmployes' | 'fts';
  readonly lettre: string;
  readonly titre: string;
  readonly cases: (jour: Jour) => readonly Case[];
  readonly total: (jour: Jour) => number;
}

/** A row as the list of days shows it. */
interface Ligne {
  readonly row: object;
  readonly texte: string;
  readonly couleurs: Couleurs;
  readonly retiree: boolean;
}

/** One employee's pay period, day by day. */
@Component({
  selector: 'app-calendrier-ft',
  templateUrl: './calendrier.html',
  styleUrl: './calendrier.scss',
  imports: [CartesBanques, Icon, MatButton, NgTemplateOutlet, Tick],
})
export class CalendrierFt {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  protected readonly edition = inject(Edition);
  protected readonly gestion = inject(Gestion);
  private readonly ftService = inject(FtService);

  /** A manager sees both timesheets. */
  protected readonly correction = live(() =>
    this.gestion.isManager()
      ? ''
      : this.ftService.getCorrection(this.gestion.selectedId(), this.gestion.periode()),
  );

  protected readonly isWide = media('(min-width: 992px)');
  /** A narrow page has room for a list only. */
  protected readonly listMode = linkedSignal<boolean, boolean>({
    source: this.isWide,
    computation: (isWide, before) => !isWide || (!before && this.gestion.options().listMode),
  });
  /** Schedules and presences show beside the timesheet. */
  protected readonly detail = signal(true);
  /** Shows or hides every weekend, until another timesheet opens. */
  private readonly weekends = linkedSignal<unknown, boolean | null>({
    source: () => [this.gestion.selectedId(), this.gestion.periode()],
    computation: () => null,
  });
  protected readonly hasWeekends = computed(() =>
    this.gestion.feuille().weeks.some((week) => this.showsWeekend(week)),
  );

  protected readonly bandes = computed((): readonly Bande[] => {
    const [isManager, detail] = [this.gestion.isManager(), this.detail()];
    const all: [boolean, Bande][] = [
      [
        detail,
        {
          genre: 'horaires',
          lettre: 'H',
          titre: 'Horaire',
          cases: (jour) => jour.horairesByHour,
          total: (jour) => jour.totalHoraire,
        },
      ],
      [
        detail && this.gestion.hasPuces(),
        {
          genre: 'puces',
          lettre: 'P',
          titre: 'Présences',
          cases: (jour) => jour.pucesByHour,
          total: (jour) => jour.totalPuce,
        },
      ],
      [
        detail || !isManager,
        {
          genre: 'ftEmployes',
          lettre: isManager ? 'E' : 'FT',
          titre: isManager ? "Feuille de l'employé" : 'Feuille de temps',
          cases: (jour) => jour.ftEmployesByHour,
          total: (jour) => jour.totalPresenceHisto,
        },
      ],
      [
        isManager,
        {
          genre: 'fts',
          lettre: 'FT',
          titre: 'Feuille de temps',
          cases: (jour) => jour.ftsByHour,
          total: (jour) => jour.totalPresenceFt,
        },
      ],
    ];
    return all.filter(([shown]) => shown).map(([, bande]) => bande);
  });

  protected readonly heures = heures;
  protected readonly minutesToHours = minutesToHours;

  protected joursDe(week: Semaine): readonly Jour[] {
    return this.listMode() || this.showsWeekend(week)
      ? week.days
      : week.days.filter(({ isWeekend }) => !isWeekend);
  }

  protected approuve({ approuveCPE, approuveEmploye }: Jour): boolean {
    return !!(this.gestion.isManager() ? approuveCPE : approuveEmploye);
  }

  protected lignesDe(jour: Jour, { genre }: Bande): Ligne[] {
    if (genre === 'puces') {
      return jour.puces.map((row) => ({
        row,
        texte: `P ${writeTime(row.start_time)}-${writeTime(row.end_time)}`,
        couleurs: couleursDe(null, vert),
        retiree: false,
      }));
    }
    return jour[genre].map((row) => ({
      row,
      texte:
        genre === 'horaires'
          ? (row.horairecode?.code ?? '')
          : `${row.horairecode?.code ?? ''} ${writeTime(row.debut)}-${writeTime(row.fin)}`,
      couleurs: couleursDe(row.horairecode, vert),
      retiree: 'statut' in row && row.statut !== statutFt.comptee,
    }));
  }

  /** Whether a tap on a band does something. */
  protected opens({ genre }: Bande): boolean {
    return genre === 'horaires' || genre === 'puces' || !this.gestion.isManager();
  }

  protected open(jour: Jour, { genre }: Bande, hour?: number): void {
    if (genre === 'horaires' || genre === 'puces') void showJournee(this.confirmDialog, jour, genre);
    else void this.edition.editFtDialog({ jour, hour, autorise: false });
  }

  protected showSommaire(): void {
    void showSommaire(this.common, this.gestion.feuille());
  }

  protected toggleWeekends(): void {
    const showWeekends = !this.hasWeekends();
    this.weekends.set(showWeekends);
    this.gestion.setOptions({ showWeekends });
  }

  protected toggleListMode(): void {
    this.listMode.update((listMode) => !listMode);
    this.gestion.setOptions({ listMode: this.listMode() });
  }

  private showsWeekend({ hasWeekend }: Semaine): boolean {
    return this.weekends() ?? (this.gestion.options().showWeekends || hasWeekend);
  }
}
