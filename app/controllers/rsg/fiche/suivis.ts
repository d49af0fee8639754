import { Component, computed, inject, input, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { Fiche } from './fiche.ts';
import { Lignes } from './lignes.ts';
import { type Ligne, suivis } from './rubriques.ts';

/** `<app-suivis kind="avis" />`: the follow-ups of one kind, the newest first. */
@Component({
  selector: 'app-suivis',
  template: `
    <h2>{{ titre() }}</h2>
    @for (suivi of tous().slice(0, limite()); track suivi) {
      <article>
        <h3>
          {{ suivi.suivi?.titre }} <small>{{ suivi.statut_desc }}</small>
        </h3>
        <app-lignes [lignes]="lignes(suivi)" />
      </article>
    } @empty {
      <p class="vide">Aucun suivi</p>
    }
    <button matButton type="button" (click)="limite.set(limite() + 3)">Plus...</button>
  `,
  styleUrl: './cartes.scss',
  imports: [Lignes, MatButton],
})
export class Suivis {
  private readonly fiche = inject(Fiche);
  readonly kind = input.required<keyof typeof suivis>();
  protected readonly titre = computed(() => suivis[this.kind()].titre);
  protected readonly tous = computed(() => this.fiche.suivisDe(this.kind()));
  protected readonly limite = signal(3);

  protected lignes({ date_date, date_reelle_date, note }: Entity<'suivi_date'>): Ligne[] {
    return [
      { titre: 'Date', texte: date_date ?? '' },
      ...(date_reelle_date ? [{ titre: 'Échéance', texte: date_reelle_date }] : []),
      ...(note ? [{ titre: 'Sujet', texte: note }] : []),
    ];
  }
}
