import { DatePipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { type Disponibilite, erreurHeures } from '#domain/rules/dispos';
import { Field } from '#kit/fields/field';
import { timeOf, writeDate } from '#kit/fields/write';
import { ModalFrame } from '../../../../common/modal/frame.ts';
import { Modal } from '../../../../common/modal/modal.ts';
import type { JourCalc } from '../../../../services/repositories/horaires.ts';

interface Params {
  readonly day: Disponibilite<Entity<'dispo'>>;
  /** What is planned; empty where the day is free to be set. */
  readonly horaires: JourCalc['horaires'];
  readonly hasListeRappel: boolean;
}

/** What the user wants of the day: its schedule, no exception any more, or one with these hours. */
export type Choix =
  'horaire' | 'defaut' | { readonly type: 0 | 1; readonly debut: string | null; readonly fin: string | null };

/** One day of an employee: what is planned, or whether she can work. */
@Component({
  selector: 'app-jour-modal',
  template: `
    <app-modal [title]="title" [cancel]="null">
      @if (modal.params.horaires.length) {
        @for (horaire of modal.params.horaires; track $index) {
          <p>
            <b>{{ horaire.horairecode_desc }}</b>
            <br />
            {{ horaire.installation_nom }} {{ horaire.groupe_nom }}
            <br />
            {{ horaire.debut | date: 'HH:mm' }} - {{ horaire.fin | date: 'HH:mm' }}
          </p>
        }
      } @else {
        <p>
          <b>{{ day.dispo ? 'Disponible' : 'Non disponible' }}</b>
        </p>
        <div class="heures">
          <app-field kind="time" label="Début" [(value)]="debut" />
          <app-field kind="time" label="Fin" [messages]="erreur()" [(value)]="fin" />
        </div>
        @for (absence of day.lts; track $index) {
          <p>{{ absence.note }}</p>
        }
      }
      <div modalActions>
        <button matButton="outlined" class="leaves" type="button" (click)="modal.close()">Fermer</button>
        @if (!modal.params.horaires.length) {
          @if (day.exception) {
            <button matButton="outlined" type="button" (click)="modal.close('defaut')">Défaut</button>
          }
          <button matButton="outlined" type="button" (click)="choose(0)">Disponible</button>
          <button matButton="outlined" type="button" (click)="choose(1)">Non disponible</button>
        } @else if (modal.params.hasListeRappel) {
          <button matButton="filled" type="button" (click)="modal.close('horaire')">Horaire</button>
        }
      </div>
    </app-modal>
  `,
  styles: `
    .heures {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: 12px;
    }
  `,
  imports: [DatePipe, Field, MatButton, ModalFrame],
})
export class JourModal {
  readonly modal = inject<Modal<Params, Choix>>(Modal);
  protected readonly day = this.modal.params.day;
  protected readonly title = writeDate(this.day.date);
  protected readonly debut = signal(this.proposed(this.day.debut) ?? 'PT6H');
  protected readonly fin = signal(this.proposed(this.day.fin) ?? 'PT18H');

  protected readonly erreur = computed(() => erreurHeures(this.debut(), this.fin()));

  protected choose(type: 0 | 1): void {
    if (this.erreur()) return;
    this.modal.close({ type, debut: this.debut(), fin: this.fin() });
  }

  /** The hours of a day on which she works; others are offered the usual ones. */
  private proposed(time: Date | null | undefined): string | null {
    return this.day.dispo ? timeOf(time) : null;
  }
}
