import { Component, computed, inject, input, signal } from '@angular/core';
import { media } from '#kit/media/media';
import { config } from '../../../common/config.ts';
import { Carte } from './carte.ts';
import { Direct } from '../jour/direct.ts';
import type { Groupe } from '../jour/groupes.ts';
import { Jour } from '../jour/jour.ts';

const { maxEnfantDisplay, nbDisplayMoreEnfant } = config.presence;

/** A group: its name, how many are there, and everybody as cards with pictures or as a list of names. */
@Component({
  selector: 'app-groupe',
  templateUrl: './groupe.html',
  styleUrl: './groupe.scss',
  imports: [Carte],
  host: {
    '[class.liste]': '!showPhoto()',
    '[class.longue]': 'personnes().length > (isNarrow() ? 6 : 24)',
    '[style.--cartes]': 'groupe().personnes.length || 2',
  },
})
export class GroupeAffiche {
  protected readonly direct = inject(Direct);
  private readonly jour = inject(Jour);
  readonly groupe = input.required<Groupe>();

  protected readonly isNarrow = media('(max-width: 599px)');
  protected readonly showPhoto = computed(() => this.jour.options().showPhoto);
  protected readonly nbPresence = computed(
    () => this.groupe().personnes.filter((personne) => this.jour.etat(personne).present).length,
  );

  /** How many cards are drawn by now: the others follow a few at a time, so that no tap waits for them. */
  readonly drawn = input(Infinity);
  /** Pictures of a very large group come in portions. */
  private readonly maxDisplay = signal(maxEnfantDisplay);
  private readonly shown = computed(() =>
    Math.min(this.groupe().personnes.length, this.showPhoto() ? this.maxDisplay() : Infinity),
  );
  protected readonly personnes = computed(() =>
    this.groupe().personnes.slice(0, Math.min(this.shown(), this.drawn())),
  );
  protected readonly hasMore = computed(
    () => this.shown() < this.groupe().personnes.length && this.personnes().length === this.shown(),
  );

  protected showMore(): void {
    this.maxDisplay.update((max) => max + nbDisplayMoreEnfant);
  }
}
