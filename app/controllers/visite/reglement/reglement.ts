import { Component, computed, inject, signal } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { live } from '#kit/entities/live';
import { SearchBox } from '#kit/fields/searchBox';
import { EmptyIcon } from '#kit/icons/emptyIcon';
import { ShowMarkup } from '#kit/markup/show';
import { sanitize } from '#kit/markup/sanitize';
import { media } from '#kit/media/media';
import { fold } from '#kit/text/fold';
import { toggled } from '#kit/values/toggled';
import { Common } from '../../../common/common.ts';
import { events } from '../../../common/events.ts';
import { activate } from '../../../layout/activate.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { articles } from './articles.ts';

/** The articles of the regulations, found by their words. */
@Component({
  selector: 'app-reglement',
  templateUrl: './reglement.html',
  styleUrl: './reglement.scss',
  imports: [EmptyIcon, SearchBox, ShowMarkup],
})
export class Reglement {
  private readonly datacontext = inject(Datacontext);
  protected readonly consigne = 'Vous devez saisir au moins un mot-clé pour afficher les règlements';
  /** The box of a phone cuts it off. */
  protected readonly hasRoom = media('(min-width: 600px)');
  protected readonly recherche = signal('');
  /** Those that the agent has taken out of the search. */
  private readonly exclus = signal<ReadonlySet<Entity<'reglement'>>>(new Set());
  protected readonly reglements = live(() =>
    this.datacontext.reglement.getAllReglementLocal({ order: 'description' }),
  );
  private readonly tous = live(() => articles(this.datacontext.reglement.getAllLocalSync()));
  protected readonly trouves = computed(() => {
    const search = fold(this.recherche()).trim();
    return search
      ? this.tous().filter(({ texte, reglement }) => texte.includes(search) && !this.exclus().has(reglement))
      : [];
  });
  protected readonly sanitize = sanitize;

  protected readonly activation = activate({
    title: 'Règlement',
    loadingTitle: 'Chargement',
    resetFilter: true,
    load: (forceRemote) => this.datacontext.reglement.getAll({ forceRemote }),
  });

  constructor() {
    inject(Common).on(events.search, ({ searchText }) => this.recherche.set(searchText));
  }

  protected readonly isNoneSelected = computed(() =>
    this.reglements().every((one) => this.exclus().has(one)),
  );

  protected isSelected(reglement: Entity<'reglement'>): boolean {
    return !this.exclus().has(reglement);
  }

  protected toggle(reglement: Entity<'reglement'>): void {
    this.exclus.update((exclus) => toggled(exclus, reglement));
  }
}
