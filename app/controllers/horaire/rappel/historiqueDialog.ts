import { DatePipe } from '@angular/common';
import { Component, inject } from '@angular/core';
import { de } from '#domain/rules/noms';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { issues } from './appels.ts';

interface Params {
  readonly personneId: string;
  readonly start: Date;
  readonly end: Date;
}

/** The calls to an employee about the shifts of a day, newest first. */
@Component({
  selector: 'app-historique-dialog',
  template: `
    <app-modal title="Détail des appels">
      <ul>
        @for (appel of appels; track appel.id) {
          @let issue = issues[appel.statut ?? -1];
          <li>
            <b [class]="issue?.genre">{{ issue?.texte }}</b>
            <span>
              Remplacement
              @if (appel.personne1) {
                {{ de(appel.personne1.nomcomplet) }}
              }
              le {{ appel.date_remplacement | date: 'yyyy-MM-dd' }}
            </span>
            <span>Appel fait le : {{ appel.date | date: 'yyyy-MM-dd HH:mm' }}</span>
            <span>{{ appel.appel_raison?.description }}</span>
            <span>{{ appel.note }}</span>
          </li>
        } @empty {
          <li>Aucun appel pour cette journée.</li>
        }
      </ul>
    </app-modal>
  `,
  styleUrl: './historiqueDialog.scss',
  imports: [DatePipe, ModalFrame],
})
export class HistoriqueDialog {
  protected readonly de = de;
  readonly modal = inject<Modal<Params>>(Modal);
  protected readonly issues = issues;
  protected readonly appels = inject(Datacontext).liste_rappel.getAppelsSync(
    this.modal.params.personneId,
    this.modal.params.start,
    this.modal.params.end,
  );
}
