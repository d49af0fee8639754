import { Component, DestroyRef, computed, inject, input } from '@angular/core';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import type { Entity } from '#domain/entities/index';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { writeDate } from '#kit/fields/write';
import { afterPause } from '#kit/timing/pause';
import { brouillons } from '../brouillons.ts';
import { type TypeReponse, choixFixes, choixPropres, delais } from './reponses.ts';

/**
 * A question of a report with its answer. What is entered is kept at once; `saisie` tells it after a pause, or when the
 * user goes on to something else.
 */
@Component({
  selector: 'app-question',
  templateUrl: './question.html',
  styleUrl: './question.scss',
  imports: [ChoiceField, Field, MatSlideToggle],
  host: { '(focusout)': 'pause.now()' },
})
export class Question {
  readonly reponse = input.required<Entity<'rapport_visite_resultat_detail'>>();
  /** Not an output: the last answer leaves while the question is already going. */
  readonly saisie = input.required<() => unknown>();

  protected readonly titre = computed(() => {
    const { detail_code, detail_description } = this.reponse();
    return `${detail_code ?? ''} ${detail_description ?? ''}`.trim();
  });
  protected readonly fixes = computed(() => choixFixes[this.type()]);
  private readonly liste = computed(
    () => this.reponse().rapport_visite_detail?.rapport_visite_choix?.rapport_visite_reponse ?? [],
  );
  protected readonly propres = computed(() => choixPropres(this.liste()));
  /** A question that has lost its list since the report began is answered in words. */
  protected readonly type = computed((): TypeReponse => {
    const type = this.reponse().detail_type as TypeReponse;
    return type === 8 && !this.liste().length ? 0 : type;
  });
  /** Nothing where the answer doesn't begin with a number. */
  protected readonly nombre = computed(
    () => this.reponse().numericValue || (this.reponse().text_value === '0' ? 0 : null),
  );

  protected readonly pause;

  constructor() {
    // The next category takes the place of this one: its answers leave first.
    inject(DestroyRef).onDestroy(() => this.pause.now());
    this.pause = afterPause(() => this.saisie()());
  }

  protected write(valeur: string): void {
    brouillons.saisir(this.reponse(), 'text_value', valeur);
    this.pause.in(delais[this.type()] ?? 500);
  }

  protected writeJour(jour: Date | null): void {
    this.write(jour ? writeDate(jour) : '');
  }

  protected writeNote(note: string | null): void {
    brouillons.saisir(this.reponse(), 'note', note ?? '');
    this.pause.in(delais.note);
  }
}
