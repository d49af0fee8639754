/*
 * Shows the visit reports of the shared Fiche a few at a time. The query there already sorts them
 * by date, newest first, so cutting the list from its start is enough. A PDF link appears when the
 * report has a document and the server answers.
 */
import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { writeDateTime } from '#kit/fields/write';
import { LienPdf } from '../../../services/files/lienPdf.ts';
import { Fiche } from './fiche.ts';

/** The reports of visits to the home daycare, archived ones too, the newest first. */
@Component({
  selector: 'app-rapports-de-visite',
  template: `
    <h2>Rapports de visite</h2>
    <ul>
      @for (rapport of fiche.rapports().slice(0, limite()); track rapport) {
        <li>
          <span class="pdf">
            @if (rapport.document_id && fiche.isConnected()) {
              <app-lien-pdf [document]="rapport.document_id" />
            }
          </span>
          <b>{{ rapport.rapport_description }}</b>
          <small>{{ rapport.date_rapport && date(rapport.date_rapport) }}</small>
        </li>
      } @empty {
        <li class="vide">Aucun rapport</li>
      }
    </ul>
    @if (fiche.rapports().length > limite()) {
      <button matButton type="button" (click)="limite.set(limite() + 3)">Plus...</button>
    }
  `,
  styleUrl: './cartes.scss',
  imports: [LienPdf, MatButton],
})
export class RapportsDeVisite {
  protected readonly fiche = inject(Fiche);
  /**
   * Each press adds 3. With 7 reports the page shows 3, then 6, then all 7 at a limit of 9, where
   * the button disappears because 7 is not above 9.
   */
  protected readonly limite = signal(3);
  protected readonly date = writeDateTime;
}
