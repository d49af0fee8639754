/*
 * Selects the provider's reference rows for training and turns a follow-up row into lines with its
 * start, its end and its note. The rows come from the shared Fiche, so nothing is loaded here.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { CheckField } from '#kit/fields/check';
import { Fiche } from './fiche.ts';
import { Lignes } from './lignes.ts';
import type { Ligne } from './rubriques.ts';

/** The provider's training: the date from which it counts, then its groups with their activities. */
@Component({
  selector: 'app-perfectionnements',
  templateUrl: './perfectionnements.html',
  styleUrl: './cartes.scss',
  imports: [CheckField, Lignes, MatButton],
})
export class Perfectionnements {
  protected readonly fiche = inject(Fiche);
  protected readonly limite = signal(1);
  protected readonly references = computed(() =>
    this.fiche.suivisDe('reference').filter(({ personne_id, parent_id }) => {
      // Rows of this kind that belong to another person or hang under a parent are left out.
      // `formations` in Fiche takes the opposite side: it starts from rows with a parent.
      return personne_id === this.fiche.rsg()?.id && parent_id === null;
    }),
  );

  /**
   * A provider looking at her own file gets no note line at all; for others an empty note shows as
   * a dash.
   */
  protected lignes({ date_date, date_reelle_date, note }: Entity<'suivi_date'>): Ligne[] {
    return [
      { titre: 'Début', texte: date_date ?? '' },
      { titre: 'Fin', texte: date_reelle_date ?? '' },
      ...(this.fiche.isMerlune ? [] : [{ titre: 'Note', texte: note ?? '' }]),
    ];
  }
}
