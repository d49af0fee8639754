import { Component, input } from '@angular/core';
import { writeDate, writeTime } from '#kit/fields/write';
import { minutesToHours } from '../../../common/texts.ts';
import type { SituationBanque } from '../service/ftService.ts';

/** The timesheet rows that count in a balance, newest first. */
@Component({
  selector: 'app-transactions-banque',
  template: `
    <table>
      <thead>
        <tr>
          <th>Date</th>
          <th>Code</th>
          <th>Début</th>
          <th>Fin</th>
          <th>Heures</th>
        </tr>
      </thead>
      <tbody>
        @for (transaction of solde().transactions; track transaction.row) {
          @let ft = transaction.row;
          <tr>
            <td>{{ writeDate(ft.start_time!) }}</td>
            <td>{{ ft.horairecode?.code }}</td>
            <td>{{ writeTime(ft.debut) }}</td>
            <td>{{ writeTime(ft.fin) }}</td>
            <td>{{ minutesToHours(floor(transaction.duree)) }}</td>
          </tr>
        } @empty {
          <tr>
            <td colspan="5">Aucune transaction</td>
          </tr>
        }
      </tbody>
    </table>
  `,
  styleUrl: './tableau.scss',
})
export class TransactionsBanque {
  readonly solde = input.required<Pick<SituationBanque['solde'], 'transactions'>>();
  protected readonly floor = Math.floor;
  protected readonly writeTime = writeTime;
  protected readonly writeDate = writeDate;
  protected readonly minutesToHours = minutesToHours;
}
