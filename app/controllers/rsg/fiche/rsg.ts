/*
 * Puts together the page of a provider's file: it decides which sections the user gets and which
 * of them are displayed at the current width. It provides the Fiche that its cards inject, so they
 * share one set of rows and one state, and a card placed outside such a provider would not find
 * it.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Icon } from '#kit/icons/icon';
import { sanitize } from '#kit/markup/sanitize';
import { ShowMarkup } from '#kit/markup/show';
import { media } from '#kit/media/media';
import { once } from '../../../layout/once.ts';
import { Fiche } from './fiche.ts';
import { HeuresOuverture } from './heures.ts';
import { Identite } from './identite.ts';
import { Perfectionnements } from './perfectionnements.ts';
import { Personnes } from './personnes.ts';
import { RapportsDeVisite } from './rapports.ts';
import { sections } from './rubriques.ts';
import { Suivis } from './suivis.ts';

/** The file of a home-daycare provider. */
@Component({
  selector: 'app-rsg',
  templateUrl: './rsg.html',
  styleUrl: './rsg.scss',
  providers: [Fiche],
  imports: [
    HeuresOuverture,
    Icon,
    Identite,
    Perfectionnements,
    Personnes,
    RapportsDeVisite,
    ShowMarkup,
    Suivis,
  ],
})
export class Rsg {
  protected readonly fiche = inject(Fiche);
  /**
   * The presence of the key counts, not its value: even `isForStaff: false` would hide a section
   * from a provider who looks at her own file.
   */
  protected readonly sections = sections.filter(
    (section) => !this.fiche.isMerlune || !('isForStaff' in section),
  );
  /**
   * The id of a section, used on wide pages. It is kept while the page is narrow, so widening it
   * again brings back the same section.
   */
  protected readonly choisie = signal<number>(1);
  private readonly isWide = media('(min-width: 768px)');
  /** Narrow pages show all of them, one under the other. */
  protected readonly montrees = computed(
    () => new Set<number>(this.isWide() ? [this.choisie()] : this.sections.map(({ id }) => id)),
  );
  protected readonly takePhoto = once(() => this.fiche.takePhoto());
  protected readonly sanitize = sanitize;
}
