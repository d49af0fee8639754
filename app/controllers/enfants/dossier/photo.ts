import { Component, computed, inject } from '@angular/core';
import { Icon } from '../../../../kit/icons/icon.ts';
import { color } from '../../../common/texts.ts';
import { once } from '../../../layout/once.ts';
import { Dossier } from './dossier.ts';

/** The child's photo in its frame, with her name and group. Staff change the photo by a tap on it. */
@Component({
  selector: 'app-photo-enfant',
  template: `
    @if (dossier.enfant(); as enfant) {
      <div class="cadre" [style.background]="cadre()">
        @if (canChange()) {
          <button class="photo" type="button" aria-label="Modifier la photo" (click)="takePhoto()">
            @if (enfant.documentPhoto?.photo; as photo) {
              <img [src]="photo" alt="" />
            } @else {
              <app-icon name="fa-user" />
            }
            <span class="marque"><app-icon name="fa-camera" /></span>
          </button>
        } @else {
          <span class="photo">
            @if (enfant.documentPhoto?.photo; as photo) {
              <img [src]="photo" alt="" />
            } @else {
              <app-icon name="fa-user" />
            }
          </span>
        }
        @if (dossier.isEditableEduc) {
          <button class="couleur" type="button" (click)="dossier.updateColor(enfant)">
            Modifier la couleur
          </button>
        }
      </div>
      <p>
        <b>{{ enfant.nom }}</b>
        <span>{{ enfant.prenom }}</span>
        <small>{{ enfant.milieu_familial?.nom }}</small>
      </p>
    }
  `,
  styleUrl: './photo.scss',
  imports: [Icon],
})
export class PhotoEnfant {
  protected readonly dossier = inject(Dossier);
  protected readonly canChange = computed(() => this.dossier.isEditableEduc);
  protected readonly cadre = computed(() => {
    const couleur = this.dossier.enfant()?.couleur_photo;
    return couleur ? color(couleur) : null;
  });

  /** Kept at once, with whatever else was changed in the file. */
  protected readonly takePhoto = once(async () => {
    const enfant = this.dossier.enfant();
    if (enfant && (await this.dossier.takePhoto(enfant))) await this.dossier.save();
  });
}
