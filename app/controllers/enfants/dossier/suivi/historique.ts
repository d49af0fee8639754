import { DatePipe } from '@angular/common';
import { Component, inject } from '@angular/core';
import { live } from '#kit/entities/live';
import { Datacontext } from '../../../../services/datacontext.ts';
import { ChargementFrame, charger } from '../chargement.ts';
import { Dossier } from '../dossier.ts';

/** Who changed what in the file, the newest first. */
@Component({
  selector: 'app-historique-dossier',
  template: `
    <app-chargement [of]="chargement">
      @if (lignes().length) {
        <table>
          <thead>
            <tr>
              <th scope="col">Modifié le</th>
              <th scope="col">Modification</th>
              <th scope="col">Modifié par</th>
            </tr>
          </thead>
          <tbody>
            @for (ligne of lignes(); track ligne) {
              <tr>
                <td>{{ ligne.date_modif | date: 'yyyy-MM-dd HH:mm' }}</td>
                <td>{{ ligne.modifications }}</td>
                <td>{{ ligne.usager }}</td>
              </tr>
            }
          </tbody>
        </table>
      } @else {
        <p>Aucune modification.</p>
      }
    </app-chargement>
  `,
  styles: `
    table {
      width: 100%;
      border-collapse: collapse;
    }
    th,
    td {
      padding: 10px 12px;
      text-align: start;
      border-bottom: 1px solid var(--app-line);
      overflow-wrap: anywhere;
    }
    th {
      font: var(--mat-sys-label-medium);
    }
    td:first-child {
      white-space: nowrap;
    }
    p {
      color: var(--app-quiet);
    }
    @media (max-width: 767px) {
      thead {
        position: absolute;
        clip-path: inset(50%);
      }
      tr {
        display: block;
        padding: 10px 0;
        border-bottom: 1px solid var(--app-line);
      }
      td {
        display: block;
        padding: 1px 0;
        border: 0;
      }
      td:first-child {
        font-weight: 600;
      }
      td:last-child::before {
        content: 'Modifié par ';
      }
    }
  `,
  imports: [ChargementFrame, DatePipe],
})
export class Historique {
  private readonly datacontext = inject(Datacontext);
  private readonly dossier = inject(Dossier);
  protected readonly lignes = live(() => this.datacontext.enfant.getAllEnfantModifSync(this.dossier.id));
  protected readonly chargement = charger(13, () =>
    this.datacontext.enfant.getAllEnfantModif(this.dossier.id, true),
  );
}
