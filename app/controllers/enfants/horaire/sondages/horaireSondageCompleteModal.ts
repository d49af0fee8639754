import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { nomPrenom } from '#domain/rules/noms';
import { writeDateTime } from '#kit/fields/write';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { media } from '#kit/media/media';
import { ModalFrame } from '../../../../common/modal/frame.ts';
import { Modal } from '../../../../common/modal/modal.ts';
import { Datacontext } from '../../../../services/datacontext.ts';
import { HoraireEnfantService } from '../horaireEnfantService.ts';
import { type Sondage, jour } from './textes.ts';

interface Reponse {
  readonly id: number | null;
  readonly personne: Entity<'personne'>;
  readonly nom: string;
  readonly parent: string;
  readonly date: string;
  readonly note: string | null;
}

/** What parents have answered to a survey. */
@Component({
  selector: 'app-horaire-sondage-complete-modal',
  template: `
    <app-modal title="Sondages complétés">
      <p>
        {{ sondage.description }}<br />
        Début: {{ jour(sondage.dateDebut) }}<br />
        Fin: {{ jour(sondage.dateFin) }}
      </p>
      @if (hasFailed()) {
        <p class="warning-box" role="alert">
          Les réponses n'ont pas pu être chargées.
          <button matButton type="button" (click)="load()">Réessayer</button>
        </p>
      } @else {
        <app-grid
          label="Sondages complétés"
          [loading]="!reponses()"
          [rows]="reponses() ?? []"
          [options]="grille()"
        >
          <ng-template gridCell="nom" [of]="reponses() ?? []" let-reponse>
            @if (isWide()) {
              <b>{{ reponse.nom }}</b>
            } @else {
              Nom: {{ reponse.personne.prenom }} {{ reponse.personne.nom }}<br />
              Complété par: {{ reponse.parent }}<br />
              Répondu le: {{ reponse.date }}<br />
              <span class="note">Note: {{ reponse.note }}</span>
            }
          </ng-template>
        </app-grid>
      }
    </app-modal>
  `,
  styles: `
    .note {
      white-space: pre-line;
    }
  `,
  imports: [Grid, GridCell, MatButton, ModalFrame],
})
export class HoraireSondageCompleteModal {
  private readonly datacontext = inject(Datacontext);
  private readonly service = inject(HoraireEnfantService);
  readonly modal = inject<Modal<Sondage>>(Modal);
  protected readonly sondage = this.modal.params;
  protected readonly jour = jour;
  protected readonly isWide = media('(min-width: 600px)');
  protected readonly hasFailed = signal(false);
  protected readonly reponses = signal<readonly Reponse[] | null>(null);
  protected readonly grille = computed(() => {
    const wide = { media: '(min-width: 600px)' };
    return this.datacontext.getGridOptions<Reponse>({
      avatar: true,
      hideSearch: true,
      excelFileName: 'Liste des sondages complétés',
      pdfFileName: 'Liste des sondages complétés',
      sort: { field: 'nom' },
      empty: "Aucun parent n'a encore répondu.",
      columns: [
        { field: 'nom', title: this.isWide() ? 'Nom' : 'Sondage' },
        { ...wide, field: 'parent', title: 'Complété par' },
        { ...wide, field: 'date', title: 'Répondu le', width: 170 },
        { ...wide, field: 'note', title: 'Notes' },
      ],
    });
  });

  constructor() {
    void this.load();
  }

  protected async load(): Promise<void> {
    this.hasFailed.set(false);
    try {
      const reponses = await this.service.getHoraireSondageReponse(this.sondage.id!);
      this.reponses.set(
        reponses.flatMap(({ reponse: { id, personne, date_reponse, note }, parent }) =>
          personne
            ? [
                {
                  id,
                  personne,
                  nom: nomPrenom(personne),
                  parent: nomPrenom(parent),
                  date: date_reponse ? writeDateTime(date_reponse) : '',
                  note,
                },
              ]
            : [],
        ),
      );
    } catch (error) {
      console.error(error);
      this.hasFailed.set(true);
    }
  }
}
