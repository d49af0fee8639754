import { Component, computed, inject, linkedSignal } from '@angular/core';
import { Avatar, type Face } from '../../../../kit/avatar/avatar.ts';
import { Icon } from '../../../../kit/icons/icon.ts';
import { color } from '../../../common/texts.ts';
import { Dossier } from './dossier.ts';
import { PhotoEnfant } from './photo.ts';
import { SectionFrame } from './section.ts';
import type { Section } from './sections.ts';

/** A child's file: its menu and photo, and the chosen section. Those that were chosen before keep what they loaded. */
@Component({
  selector: 'app-enfant',
  templateUrl: './enfant.html',
  styleUrl: './enfant.scss',
  providers: [Dossier],
  imports: [Avatar, Icon, PhotoEnfant, SectionFrame],
})
export class Enfant {
  protected readonly dossier = inject(Dossier);
  protected readonly tiroir = this.dossier.tiroir;

  protected readonly visage = computed((): Face => {
    const { documentPhoto, initial, couleur_photo } = this.dossier.enfant() ?? {};
    return {
      photo: documentPhoto?.photo,
      initials: initial,
      colour: couleur_photo ? color(couleur_photo) : null,
    };
  });
  private readonly selected = computed(() =>
    this.dossier.sections().find(({ id }) => id === this.tiroir.selectedSection()),
  );
  protected readonly visited = linkedSignal<Section | undefined, readonly Section[]>({
    source: this.selected,
    computation: (section, before) => {
      const visited = before?.value ?? [];
      return !section || visited.some(({ id }) => id === section.id) ? visited : [...visited, section];
    },
  });
}
