/*
 * Turns each row of opening hours in the shared Fiche into a list of lines, one for each day that
 * has a time. The lists are computed again when the rows change.
 */
import { Component, computed, inject } from '@angular/core';
import { fromMonday } from '#domain/rules/cycle';
import { toTime } from '#kit/fields/write';
import { capitalized } from '#kit/text/capitalized';
import { Fiche } from './fiche.ts';
import { Lignes } from './lignes.ts';
import type { Ligne } from './rubriques.ts';

/** When the home daycare is open. */
@Component({
  selector: 'app-heures-ouverture',
  template: `
    <h2>Heures d'ouverture</h2>
    @for (semaine of heures(); track $index) {
      <app-lignes [lignes]="semaine" />
    } @empty {
      <p class="vide">Aucune heure</p>
    }
  `,
  styleUrl: './cartes.scss',
  imports: [Lignes],
})
export class HeuresOuverture {
  private readonly fiche = inject(Fiche);
  protected readonly heures = computed(() =>
    this.fiche
      .heures()
      .map((heures) =>
        fromMonday.flatMap((nom): Ligne[] => {
          // The column names are built from the day's name, so the names in `fromMonday` must
          // match those of the entity.
          const [debut, fin] = [heures[`${nom}_debut`], heures[`${nom}_fin`]].map((time) => toTime(time));
          // One time out of two is enough to show the day. A row left without any line is dropped
          // below, so that "Aucune heure" can appear.
          return debut || fin ? [{ titre: capitalized(nom), texte: `${debut} – ${fin}` }] : [];
        }),
      )
      .filter((lignes) => lignes.length),
  );
}
