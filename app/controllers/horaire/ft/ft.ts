import { Component, afterRenderEffect, computed, inject, signal, viewChild } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatDatepickerModule } from '@angular/material/datepicker';
import { MatMenu, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import { ChoiceMenu } from '#kit/fields/choiceMenu';
import { writeDate } from '#kit/fields/write';
import { Tools } from '#kit/grid/tools';
import { EmptyIcon } from '#kit/icons/emptyIcon';
import { Icon } from '#kit/icons/icon';
import { frenchCalendar } from '#kit/layout/calendar';
import { media } from '#kit/media/media';
import { Choices } from '../../../common/choices.ts';
import { config } from '../../../common/config.ts';
import { Navigation } from '../../../common/navigation.ts';
import { DesktopLink } from '../../../services/desktopLink.ts';
import { Banques } from '../banques/banques.ts';
import { Actions } from './actions.ts';
import { CalendrierFt } from './calendrier.ts';
import { Edition } from './edition.ts';
import { type Vue, Gestion, vues } from './gestion.ts';
import { ListeFt } from './liste.ts';
import { filtres, filtresExport } from './statuts.ts';

const last = new Date(2030, 0, 1);

/** Timesheets and hour banks of a pay period: everybody's for the manager, her own for an employee. */
@Component({
  selector: 'app-ft',
  templateUrl: './ft.html',
  styleUrl: './ft.scss',
  host: { class: 'list-page', '[class.scrolls]': 'isListe()' },
  providers: [Actions, Edition, Gestion, frenchCalendar],
  imports: [
    Banques,
    CalendrierFt,
    ChoiceMenu,
    DesktopLink,
    EmptyIcon,
    Icon,
    ListeFt,
    MatButton,
    MatDatepickerModule,
    MatIconButton,
    MatMenu,
    MatMenuItem,
    MatMenuTrigger,
    Tools,
  ],
})
export class Ft {
  private readonly choices = inject(Choices);
  private readonly navigation = inject(Navigation);
  protected readonly actions = inject(Actions);
  protected readonly edition = inject(Edition);
  protected readonly gestion = inject(Gestion);
  protected readonly liste = viewChild(ListeFt);
  protected readonly banques = viewChild(Banques);

  protected readonly vues = vues.map((vue) => ({ value: vue, text: vue.label }));
  protected readonly filtres = filtres;
  protected readonly filtresExport = filtresExport.map((choix) => ({ value: choix, text: choix.label }));
  protected readonly isBureau = config.isBureau;
  protected readonly isLarge = media('(min-width: 1200px)');
  protected readonly isSmall = media('(max-width: 575.98px)');

  /** On phones the years would take the room of "Plus". */
  protected readonly periode = computed(() => {
    const periode = this.gestion.periodeDesc();
    return this.isSmall() ? periode.replaceAll(/\d{4}-/g, '') : periode;
  });

  protected readonly isBanques = computed(() => this.gestion.vue().id === 4);
  /** Everybody's sheets, for their manager. */
  protected readonly isListe = computed(
    () => this.gestion.isManager() && !this.isBanques() && !this.gestion.isOuverte(),
  );
  /** What the tools can do with the list: it knows its rows once it is drawn. */
  protected readonly hasWaiting = signal(false);
  protected readonly hasTicked = signal(false);
  protected readonly filtre = computed(() => filtres.find(({ id }) => id === this.gestion.options().filtre)!);
  protected readonly isApprouvees = computed(() => this.filtre().id === 'all_approved');
  /** An employee's week by its colour, as the calendar marks its days. */
  private readonly genres = computed(
    () =>
      new Map(
        this.gestion
          .statuts()
          .map(({ date, locked, approved }) => [
            date.toDateString(),
            approved ? 'approuvee' : locked ? 'soumise' : 'en-cours',
          ]),
      ),
  );
  protected readonly marque = computed(() => {
    const genres = this.genres();
    return (date: Date) => `semaine-${genres.get(date.toDateString()) ?? 'libre'}`;
  });

  constructor() {
    afterRenderEffect(() => {
      const liste = this.liste();
      this.hasWaiting.set(!!liste && this.actions.waiting(liste.found()).length > 0);
      this.hasTicked.set(!!liste?.ticked().length);
    });
  }

  protected selectView(vue: Vue): void {
    this.gestion.vue.set(vue);
    void this.gestion.reload();
  }

  protected move(direction: 1 | -1): void {
    this.gestion.move(direction);
    void this.gestion.reload();
  }

  protected async selectDate(): Promise<void> {
    const date = await this.choices.selectDate({ date: this.gestion.date(), max: last, today: true });
    if (!date) return;
    this.gestion.date.set(date);
    void this.gestion.reload();
  }

  /** The timesheet by lines begins with the pay period. */
  protected selectedDateEmplChanged(date: Date): void {
    this.gestion.date.set(date);
    this.navigation.go(`/ft/${writeDate(this.gestion.periode().start)}`);
  }
}
