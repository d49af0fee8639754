/*
 * Lists the children present in one time slot under the heading of their ratio. The rows come from
 * the `load` function of the caller, and the sorted view is derived from them once they are there.
 * A failed load offers a retry, and an empty answer shows a sentence instead of a list.
 */
import { Component, computed, inject, resource } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Dots } from '#kit/loading/dots';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import type { RatioDetail } from './analyseService.ts';

interface Params {
  readonly titre: string;
  readonly load: () => Promise<readonly RatioDetail[]>;
}

/**
 * Compares as French does: "Élodie" stands among the E's, where a plain comparison of character
 * codes would put it after "Zoé".
 */
const byText = new Intl.Collator('fr').compare;

/** Who is there in one slot, ratio by ratio. */
@Component({
  selector: 'app-detail-modal',
  template: `
    <app-modal [title]="modal.params.titre">
      @if (detail.error()) {
        <p class="warning-box" role="alert">Le détail n'a pas pu être chargé.</p>
        <button matButton="outlined" type="button" (click)="detail.reload()">Réessayer</button>
      } @else if (detail.isLoading()) {
        <app-dots />
      } @else {
        @for (ratio of ratios(); track ratio.titre) {
          <h3>{{ ratio.titre }}</h3>
          <ul>
            @for (nom of ratio.noms; track $index) {
              <li>{{ nom }}</li>
            }
          </ul>
        } @empty {
          <p>Personne n'est présent.</p>
        }
      }
      <button modalActions matButton="outlined" type="button" (click)="modal.close()">Fermer</button>
    </app-modal>
  `,
  styles: `
    h3 {
      margin: 12px 0 4px;
      font: var(--mat-sys-title-small);
    }
    ul {
      margin: 0;
      padding: 0;
      columns: 2 180px;
      list-style: none;
    }
    li {
      padding: 2px 0;
    }
  `,
  imports: [Dots, MatButton, ModalFrame],
})
export class DetailModal {
  readonly modal = inject<Modal<Params, void>>(Modal);
  /**
   * Runs at opening and again on `reload()`; a rejection shows the warning with its retry button.
   */
  protected readonly detail = resource({ loader: () => this.modal.params.load() });
  /**
   * A ratio "A" with three children is titled "A (3)"; one without children keeps its bare name
   * and an empty list. The loaded rows keep their order, because `toSorted` copies and the
   * in-place `sort` works on the fresh array from `map`.
   */
  protected readonly ratios = computed(() =>
    (this.detail.value() ?? [])
      .toSorted((a, b) => byText(a.RegroupementRatio, b.RegroupementRatio))
      .map(({ RegroupementRatio, Detail }) => ({
        titre: Detail.length ? `${RegroupementRatio} (${Detail.length})` : RegroupementRatio,
        noms: Detail.map(({ Enfant }) => Enfant).sort(byText),
      })),
  );
}
