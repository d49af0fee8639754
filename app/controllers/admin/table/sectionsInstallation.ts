import { Component, booleanAttribute, computed, input, linkedSignal, signal } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { Field } from '#kit/fields/field';
import { toTime } from '#kit/fields/write';
import { Icon } from '#kit/icons/icon';
import { media } from '#kit/media/media';
import { Champs } from './champs.ts';
import { type Champ, note } from './listes.ts';

const champ = (name: string, kind: Champ['kind'] = 'text'): Champ => ({ name, kind });

const sections = [
  {
    id: 0,
    text: 'Informations générales',
    icon: 'fa-building',
    champs: [
      { ...champ('nom'), required: true },
      { ...champ('place_total', 'whole'), max: 999 },
      { ...champ('place_poupon', 'whole'), max: 999 },
      champ('license'),
    ],
  },
  {
    id: 1,
    text: 'Coordonnées',
    icon: 'fa-map-marked-alt',
    champs: [
      champ('adresse'),
      champ('ville'),
      champ('code_postal'),
      champ('telephone1', 'phone'),
      champ('fax', 'phone'),
    ],
  },
  { id: 2, text: 'Horaire', icon: 'fa-clock', champs: [] },
  { id: 4, text: 'Notes', icon: 'fa-file-alt', champs: [note] },
] as const;

const jours = ['Lundi', 'Mardi', 'Mercredi', 'Jeudi', 'Vendredi', 'Samedi', 'Dimanche'].map((text, i) => ({
  text,
  debut: `debut_${text.toLowerCase()}`,
  fin: `fin_${text.toLowerCase()}`,
  isWeekday: i < 5,
}));

/** What is known of an installation, section by section. */
@Component({
  selector: 'app-sections-installation',
  templateUrl: './sectionsInstallation.html',
  styleUrl: './sectionsInstallation.scss',
  imports: [Champs, Field, Icon, MatIconButton],
})
export class SectionsInstallation {
  readonly installation = input.required<Entity<'installation'>>();
  readonly synchronised = input(false, { transform: booleanAttribute });

  protected readonly sections = sections;
  protected readonly jours = jours;
  protected readonly toTime = toTime;
  protected readonly isWide = media('(min-width: 990px)');
  /** The names of the sections show; a narrow window then has no room for their content. */
  protected readonly isOpen = linkedSignal({ source: this.isWide, computation: () => false });
  protected readonly selected = signal(0);
  protected readonly section = computed(() => sections.find(({ id }) => id === this.selected())!);
  /** Times of day, by their names. */
  protected readonly times = computed(() => this.installation() as unknown as Record<string, string | null>);

  protected select(id: number): void {
    this.selected.set(id);
    if (!this.isWide()) this.isOpen.set(false);
  }
}
