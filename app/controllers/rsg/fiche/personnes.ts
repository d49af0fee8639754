/*
 * Lists the persons of one kind with their lines, their document checkboxes and their notes. The
 * `genre` input drives it all: the heading and the text for an empty list, the persons asked of
 * Fiche, the lines and the choice of checkboxes. A checkbox writes straight into the person's
 * entity, and nothing is saved here.
 */
import { Component, computed, inject, input } from '@angular/core';
import { CheckField } from '#kit/fields/check';
import { sanitize } from '#kit/markup/sanitize';
import { ShowMarkup } from '#kit/markup/show';
import { Fiche } from './fiche.ts';
import { Lignes } from './lignes.ts';
import { type Genre, genres, lignesDe } from './rubriques.ts';

/** `<app-personnes genre="famille" />`: the persons of one kind who belong to the home daycare. */
@Component({
  selector: 'app-personnes',
  template: `
    <h2>{{ texte().titre }}</h2>
    @for (personne of fiche.personnesDe(genre()); track personne) {
      <article>
        <h3>
          @if (personne.assistante === 1) {
            <abbr title="Assistante">A</abbr>
          }
          @if (personne.remplacante === 1) {
            <abbr title="Remplaçante">R</abbr>
          }
          {{ personne.prenom }} {{ personne.nom }}
          @if (isTyped()) {
            <small>{{ personne.type_desc }}</small>
          }
        </h3>
        <app-lignes [lignes]="lignesDe(genre(), personne)" />
        @if (isTyped()) {
          <div class="cases">
            <app-check
              label="Acte de naissance"
              [on]="1"
              [off]="0"
              [readonly]="fiche.isFixed()"
              [(value)]="personne.acte_naissance"
            />
            @if (genre() === 'aides') {
              <app-check
                label="Cert. médical"
                [on]="1"
                [off]="0"
                [readonly]="fiche.isFixed()"
                [(value)]="personne.certificat_medical"
              />
              <app-check label="CV" [on]="1" [off]="0" [readonly]="fiche.isFixed()" [(value)]="personne.cv" />
              <app-check
                label="Fumeur"
                [on]="1"
                [off]="0"
                [readonly]="fiche.isFixed()"
                [(value)]="personne.fumeur"
              />
              <app-check
                label="Trav. au Canada"
                [readonly]="fiche.isFixed()"
                [(value)]="personne.travail_canada"
              />
            }
          </div>
        }
        @if (personne.note && !fiche.isMerlune) {
          <h4>Notes</h4>
          <div [markup]="sanitize(personne.note)"></div>
        }
      </article>
    } @empty {
      <p class="vide">{{ texte().vide }}</p>
    }
  `,
  styleUrl: './cartes.scss',
  imports: [CheckField, Lignes, ShowMarkup],
})
export class Personnes {
  /**
   * This instance is shared with the other cards of the page. Its `isFixed` makes the checkboxes
   * read-only together, for instance as soon as the database goes offline.
   */
  protected readonly fiche = inject(Fiche);
  readonly genre = input.required<Genre>();
  protected readonly texte = computed(() => genres[this.genre()]);
  /**
   * These two kinds show a type beside the name and the birth certificate checkbox. The four other
   * checkboxes are for `aides` alone, so a person there has five, one in `famille` has one, and
   * the remaining kinds have none.
   */
  protected readonly isTyped = computed(() => this.genre() === 'famille' || this.genre() === 'aides');
  /**
   * A template reaches the members of its class and not the imports of the module, hence this
   * field.
   */
  protected readonly lignesDe = lignesDe;
  /**
   * A note is stored as markup and goes through this function before it is inserted in the page.
   * Any new place that shows a note must do the same.
   */
  protected readonly sanitize = sanitize;
}
