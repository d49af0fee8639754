/*
 * Shows the week of the employees next to its filters and decides which rows the grid gets.
 * Planning loads and builds the week; this page keeps just the view state: the chosen employee,
 * the search text and whether the filters cover the schedule. The providers are listed on this
 * component, so a page starts with fresh planning state, shares it with the grid inside, and drops
 * it when it closes.
 */
import { DatePipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatMenu, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import { Avatar } from '#kit/avatar/avatar';
import { SearchBox } from '#kit/fields/searchBox';
import { Tools } from '#kit/grid/tools';
import { EmptyIcon } from '#kit/icons/emptyIcon';
import { Icon } from '#kit/icons/icon';
import { media } from '#kit/media/media';
import { fold } from '#kit/text/fold';
import { Common } from '../../../common/common.ts';
import { routeParams } from '../../../common/navigation.ts';
import { WeekFilter } from '../../../services/filters/weekFilter.ts';
import { faceOf } from '../../../services/grids.ts';
import { Deplacement } from './deplacement.ts';
import { Dialogues } from './dialogues.ts';
import { Grille } from './grille.ts';
import { OptionsModal } from './optionsModal.ts';
import { Planning } from './planning.ts';
import type { Modele } from './semaine.ts';

/** The week of the employees: shifts of their models, what differs, and what waits for somebody. */
@Component({
  selector: 'app-horaires',
  templateUrl: './horaires.html',
  styleUrl: './horaires.scss',
  host: { class: 'list-page' },
  providers: [Deplacement, Dialogues, Planning],
  imports: [
    Avatar,
    DatePipe,
    EmptyIcon,
    Grille,
    Icon,
    MatButton,
    MatMenu,
    MatMenuItem,
    MatMenuTrigger,
    SearchBox,
    Tools,
    WeekFilter,
  ],
})
export class Horaires {
  private readonly common = inject(Common);
  protected readonly dialogues = inject(Dialogues);
  protected readonly planning = inject(Planning);

  protected readonly isLarge = media('(min-width: 1100px)');
  /** On narrow windows the filters take the place of the schedule. */
  protected readonly filtering = signal(false);
  /**
   * Narrows the list of names to choose from; the rows of the grid do not depend on it.
   */
  protected readonly searchEmploye = signal('');
  /** The employee's file opens the schedule on her alone. */
  private readonly selectedId = signal(routeParams()['employe'] ?? null);

  /** Who has left the list is no longer chosen. */
  protected readonly selected = computed(() =>
    this.planning.semaine()?.personnes.find(({ personne }) => personne.id === this.selectedId()),
  );
  /**
   * One chosen employee gives a single row. Without a choice, or when the chosen one is no longer
   * in the week, everybody in it is shown; while the week is still null, there are no rows.
   */
  protected readonly lignes = computed(() => {
    const selected = this.selected();
    return selected ? [selected] : (this.planning.semaine()?.personnes ?? []);
  });
  /**
   * Both sides are folded before they are compared. The match is on the beginning of the full
   * name: "mar" finds a name that starts so, not one that has it further on.
   */
  protected readonly employes = computed(() => {
    const text = fold(this.searchEmploye());
    return (this.planning.semaine()?.personnes ?? [])
      .map(({ personne }) => personne)
      .filter(({ nomcomplet }) => fold(nomcomplet).startsWith(text));
  });
  protected readonly faceOf = faceOf;

  /**
   * Null goes back to the rows of everybody. Closing the filters brings the schedule back on a
   * narrow window.
   */
  protected select(personneId: string | null): void {
    this.selectedId.set(personneId);
    this.filtering.set(false);
  }

  protected toggleDepourvus(): void {
    this.planning.listeRappelDays.update((shown) => !shown);
    // The chosen long assignment is dropped whichever way the list is switched.
    this.planning.selectedLongTerme.set(null);
  }

  protected selectLongTerme(modele: Modele): void {
    // A second click on the same assignment lets go of it. The comparison is by object identity,
    // which holds up because Planning clears the choice whenever it loads a week.
    this.planning.selectedLongTerme.update((before) => (before === modele ? null : modele));
    this.filtering.set(false);
  }

  protected async showOptions(): Promise<void> {
    const options = await this.common.showUibModal(OptionsModal, this.planning.options(), { popover: true });
    // Without an answer from the dialog the options stay as they are. Otherwise setOptions stores
    // them, applies them and refreshes the week.
    if (options) this.planning.setOptions(options);
  }
}
