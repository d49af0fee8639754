import {
  Component,
  ElementRef,
  afterRenderEffect,
  booleanAttribute,
  computed,
  inject,
  input,
  linkedSignal,
  output,
} from '@angular/core';
import { Avatar, type Face } from '#kit/avatar/avatar';
import { Icon } from '#kit/icons/icon';
import { color } from '../../common/texts.ts';
import { PhotoFiche, type Portrait } from './photo.ts';
import { type Section, SectionFrame } from './section.ts';
import type { Tiroir } from './tiroir.ts';

/**
 * A person's file: its menu and photo, and the chosen section. Those that were chosen before keep what they loaded.
 * `<app-fiche [personne] [tiroir] [sections] (photoTaken)="dossier.save()" />`; sections get the providers of the screen.
 */
@Component({
  selector: 'app-fiche',
  templateUrl: './fiche.html',
  styleUrl: './fiche.scss',
  imports: [Avatar, Icon, PhotoFiche, SectionFrame],
})
export class Fiche {
  readonly personne = input.required<Portrait>();
  readonly tiroir = input.required<Tiroir>();
  readonly sections = input.required<readonly Section[]>();
  /** Stands under the name. */
  readonly note = input<string | null>();
  readonly editablePhoto = input(false, { transform: booleanAttribute });
  /** The frame's colour is chosen elsewhere. */
  readonly keepsColour = input(false, { transform: booleanAttribute });
  readonly photoTaken = output();

  protected readonly visage = computed((): Face => {
    const { documentPhoto, initial, couleur_photo } = this.personne();
    return {
      photo: documentPhoto?.photo,
      initials: initial,
      colour: couleur_photo ? color(couleur_photo) : null,
    };
  });
  private readonly selected = computed(() =>
    this.sections().find(({ id }) => id === this.tiroir().selectedSection()),
  );
  protected readonly visited = linkedSignal<Section | undefined, readonly Section[]>({
    source: this.selected,
    computation: (section, before) => {
      const visited = before?.value ?? [];
      return !section || visited.some(({ id }) => id === section.id) ? visited : [...visited, section];
    },
  });

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // Menu and section take each other's place on a phone: neither may begin in its middle.
    afterRenderEffect(() => {
      this.tiroir().drawerExtended();
      host.closest('main')?.scrollTo({ top: 0 });
    });
  }
}
