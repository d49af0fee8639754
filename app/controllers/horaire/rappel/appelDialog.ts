import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { phonenumber } from '#kit/fields/write';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { issues } from './appels.ts';
import { HistoriqueDialog } from './historiqueDialog.ts';

export interface Issue {
  readonly statut: 0 | 1 | 2;
  readonly appel_raison_id: number | null;
  readonly note: string | null;
}
interface Params {
  readonly personne: Entity<'personne'>;
  readonly raisons: readonly Entity<'appel_raison'>[];
  readonly jour: { readonly start: Date; readonly end: Date };
  /** False: it is not noted, and the user was told why. */
  readonly record: (issue: Issue) => Promise<boolean>;
}

/** One call: the numbers to dial, then what came of it. Gives the outcome once it is noted. */
@Component({
  selector: 'app-appel-dialog',
  template: `
    <app-modal title="Appel">
      <p>
        <b>{{ modal.params.personne.nomcomplet }}</b>
      </p>
      @for (numero of numeros; track $index) {
        <a matButton="outlined" [href]="'tel:' + numero"
          ><app-icon name="fa-phone" /> {{ phonenumber(numero) }}</a
        >
      } @empty {
        <p>Aucun numéro de téléphone à son dossier.</p>
      }
      <app-choice label="Raison" empty="" [choices]="raisons" [(value)]="raison" />
      <app-field kind="text" label="Note" rows="3" [(value)]="note" />
      <div class="issues">
        @for (issue of issues; track issue.genre; let statut = $index) {
          <button
            matButton="filled"
            type="button"
            [class]="issue.genre"
            [disabled]="work.busy()"
            (click)="record(statut)"
          >
            {{ issue.texte }}
          </button>
        }
      </div>
      <button matButton type="button" (click)="showHistorique()">Détail des appels</button>
    </app-modal>
  `,
  styleUrl: './appelDialog.scss',
  imports: [ChoiceField, Field, Icon, MatButton, ModalFrame],
})
export class AppelDialog {
  readonly modal = inject<Modal<Params, number>>(Modal);
  private readonly common = inject(Common);
  protected readonly issues = issues;
  protected readonly numeros = [
    this.modal.params.personne.telephone1,
    this.modal.params.personne.telephone2,
    this.modal.params.personne.telephone3,
  ].filter((numero) => !!numero);
  protected readonly raisons = this.modal.params.raisons.map(({ id, description }) => ({
    value: id!,
    text: description ?? '',
  }));
  protected readonly raison = signal<number | null>(null);
  protected readonly note = signal<string | null>(null);
  protected readonly work = working();
  protected readonly phonenumber = phonenumber;

  protected async record(statut: number): Promise<void> {
    const issue = { statut: statut as Issue['statut'], appel_raison_id: this.raison(), note: this.note() };
    if (await this.work(() => this.modal.params.record(issue))) this.modal.close(statut);
  }

  protected showHistorique(): void {
    const { personne, jour } = this.modal.params;
    void this.common.showUibModal(HistoriqueDialog, { personneId: personne.id!, ...jour }, { popover: true });
  }
}
