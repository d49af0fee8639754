/*
 * Lays out titled lines in as many columns as the width allows. A line with a link becomes an
 * anchor, and shows neither the dash for an empty text nor the overdue mark; these belong to plain
 * lines. Line breaks inside a text are kept, which the places on the provider's card rely on. A
 * link that starts with `http` opens a new tab, while a `mailto:` one does not.
 */
import { Component, input } from '@angular/core';
import { Icon } from '#kit/icons/icon';
import type { Ligne } from './rubriques.ts';

/** `<app-lignes [lignes]="…" />`: what a card says, each under its title. */
@Component({
  selector: 'app-lignes',
  template: `
    <dl>
      @for (ligne of lignes(); track ligne.titre + ligne.texte) {
        <div>
          <dt>{{ ligne.titre }}</dt>
          <dd>
            @if (ligne.lien) {
              <a
                [href]="ligne.lien"
                [target]="ligne.lien.startsWith('http') ? '_blank' : '_self'"
                rel="noopener"
                >{{ ligne.texte }}</a
              >
            } @else {
              {{ ligne.texte || '—' }}
              @if (ligne.isPassed) {
                <span class="echue"><app-icon name="fa-triangle-exclamation" /> Échue</span>
              }
            }
          </dd>
        </div>
      }
    </dl>
  `,
  styles: `
    dl {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(150px, 1fr));
      gap: 8px 16px;
      margin: 0;
    }
    dt {
      font: var(--mat-sys-label-medium);
      color: var(--app-quiet);
    }
    dd {
      margin: 0;
      white-space: pre-line;
      overflow-wrap: anywhere;
    }
    .echue {
      white-space: nowrap;
      color: var(--app-danger);
    }
    a {
      color: var(--mat-sys-primary);
    }
  `,
  imports: [Icon],
})
export class Lignes {
  /**
   * Title and text together are the key of a line, so two lines of one list should not share both.
   */
  readonly lignes = input.required<readonly Ligne[]>();
}
