import { Component, booleanAttribute, computed, inject, input, output } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { Icon } from '#kit/icons/icon';
import { Choices } from '../../common/choices.ts';
import { color } from '../../common/texts.ts';
import { Datacontext } from '../../services/datacontext.ts';
import { once } from '../once.ts';

/** What is shown of a person; she need not have a file yet. */
export type Portrait = Pick<Entity<'personne'>, 'nom' | 'prenom'> &
  Partial<Pick<Entity<'personne'>, 'couleur_photo' | 'documentPhoto' | 'initial'>>;

/** A person's photo in its frame, with her name. A tap on it changes the photo, which the file then saves at once. */
@Component({
  selector: 'app-photo-fiche',
  template: `
    @let one = personne();
    <div class="cadre" [style.background]="cadre()">
      @if (editable()) {
        <button class="photo" type="button" aria-label="Modifier la photo" (click)="takePhoto()">
          @if (one.documentPhoto?.photo; as photo) {
            <img [src]="photo" alt="" />
          } @else {
            <app-icon name="fa-user" />
          }
          <span class="marque"><app-icon name="fa-camera" /></span>
        </button>
        @if (!keepsColour()) {
          <button class="couleur" type="button" (click)="updateColor()">Modifier la couleur</button>
        }
      } @else {
        <span class="photo">
          @if (one.documentPhoto?.photo; as photo) {
            <img [src]="photo" alt="" />
          } @else {
            <app-icon name="fa-user" />
          }
        </span>
      }
    </div>
    <p>
      <b>{{ one.nom }}</b>
      <span>{{ one.prenom }}</span>
      <small>{{ note() }}</small>
    </p>
  `,
  styleUrl: './photo.scss',
  imports: [Icon],
})
export class PhotoFiche {
  private readonly choices = inject(Choices);
  private readonly datacontext = inject(Datacontext);
  readonly personne = input.required<Portrait>();
  /** Stands under the name, such as her group. */
  readonly note = input<string | null>();
  readonly editable = input(false, { transform: booleanAttribute });
  /** The frame's colour is chosen elsewhere. */
  readonly keepsColour = input(false, { transform: booleanAttribute });
  readonly photoTaken = output();

  protected readonly cadre = computed(() => {
    const couleur = this.personne().couleur_photo;
    return couleur ? color(couleur) : null;
  });

  /** Only who has a file is editable. */
  private readonly dossier = () => this.personne() as Entity<'personne'>;

  protected readonly takePhoto = once(async () => {
    if (await this.datacontext.documents.takePhotoPersonne(this.dossier())) this.photoTaken.emit();
  });

  protected readonly updateColor = once(async () => {
    const dossier = this.dossier();
    const couleur = await this.choices.selectColor(dossier.couleur_photo);
    if (couleur !== undefined) dossier.couleur_photo = couleur;
  });
}
