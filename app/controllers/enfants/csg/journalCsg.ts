import { DatePipe } from '@angular/common';
import { Component, inject, input } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { type LogCsg, getDescRetour } from './transferts.ts';

/** What the provincial system answered. */
@Component({
  selector: 'app-journal-csg',
  template: `
    <table>
      <thead>
        <tr>
          <th scope="col">Informations</th>
          <th scope="col">{{ message() }}</th>
        </tr>
      </thead>
      <tbody>
        @for (log of logs(); track log.transaction) {
          <tr>
            <td>
              <b>{{ log.transaction.date_transaction | date: 'yyyy-MM-dd HH:mm' }}</b><br />
              @if (log.transaction.personne; as personne) {
                <b>{{ personne.prenom }} {{ personne.nom }}</b
                ><br />
              }
              Dossier Parent-Enfant
            </td>
            <td>
              <b>{{ describe(log.transaction.code_retour) }}</b>
              @for (detail of log.details; track detail.id) {
                <br /><b>{{ detail.code }}</b> {{ detail.csg_log_code?.description }}
              }
              @if (log.transaction.note) {
                <br />{{ log.transaction.note }}
              }
            </td>
          </tr>
        } @empty {
          <tr>
            <td colspan="2">Aucun message.</td>
          </tr>
        }
      </tbody>
    </table>
  `,
  styles: `
    table {
      width: 100%;
      border-collapse: collapse;
      background: var(--mat-sys-surface);
    }
    th,
    td {
      padding: 10px 12px;
      text-align: start;
      vertical-align: top;
      border-bottom: 1px solid var(--app-line);
    }
  `,
  imports: [DatePipe],
})
export class JournalCsg {
  readonly logs = input.required<readonly LogCsg[]>();
  readonly message = input('Message');
  protected readonly describe = getDescRetour;
}

/** The messages about one child. */
@Component({
  selector: 'app-messages-csg',
  template: `
    <app-modal title="Messages">
      <div class="messages"><app-journal-csg message="Messages" [logs]="modal.params" /></div>
      <button modalActions matButton="outlined" type="button" (click)="modal.close()">Fermer</button>
    </app-modal>
  `,
  styles: '.messages { max-height: 500px; overflow: auto; }',
  imports: [JournalCsg, MatButton, ModalFrame],
})
export class MessagesCsg {
  readonly modal = inject<Modal<readonly LogCsg[], void>>(Modal);
}
