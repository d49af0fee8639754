import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { timeOf } from '#kit/fields/write';
import { toggled } from '#kit/values/toggled';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import type { ModeleDay, ModeleGrid } from '../../../services/repositories/horaire_base_modele.ts';
import { listesDe } from '../horaires/listes.ts';
import type { Defauts, Planning } from '../horaires/planning.ts';
import type { Modele } from '../horaires/semaine.ts';
import { heureDeDuree, refusPause } from '../service/temps.ts';

interface Params {
  readonly planning: Planning;
  readonly modele: Modele;
  readonly grille: ModeleGrid;
  /** Fills this day alone. */
  readonly only?: ModeleDay;
}

/** Fills empty days of a model with one and the same shift; the next time begins with it. Gives true once they are there. */
@Component({
  selector: 'app-add-modele-day',
  template: `
    <app-modal title="Ajouter un horaire">
      @for (semaine of semaines; track semaine.semaine) {
        <div class="semaine" role="group" [attr.aria-label]="'Semaine ' + semaine.semaine">
          <b>{{ semaine.semaine }}:</b>
          @for (jour of semaine.days; track jour) {
            <button
              matButton="outlined"
              type="button"
              [attr.aria-pressed]="selected().has(jour)"
              (click)="toggle(jour)"
            >
              {{ jour.desc }}
            </button>
          }
        </div>
      }
      @let champs = values();
      <div class="champs">
        <app-choice
          label="Code pour les présences"
          [choices]="listes.codes"
          [value]="champs.horairecode_id"
          (valueChange)="set({ horairecode_id: $event })"
        />
        @if (hasAbsence()) {
          <app-choice
            label="Code pour les journées non-travaillées"
            empty="Aucun"
            [choices]="listes.codes"
            [value]="champs.horairecode_abs_id"
            (valueChange)="set({ horairecode_abs_id: $event })"
          />
        }
        <app-field
          kind="time"
          label="Début"
          [value]="timeOf(champs.debut)"
          (valueChange)="set({ debut: heureDeDuree($event) ?? champs.debut })"
        />
        <app-field
          kind="time"
          label="Fin"
          [value]="timeOf(champs.fin)"
          (valueChange)="set({ fin: heureDeDuree($event) ?? champs.fin })"
        />
        <app-field
          kind="number"
          [min]="0"
          [max]="99"
          label="Pause non-rémunérée"
          hint="En heures"
          [messages]="refus()"
          [value]="champs.pause_non_remu"
          (valueChange)="set({ pause_non_remu: $event })"
        />
        <app-choice
          label="Fonction"
          empty=""
          [choices]="listes.fonctions"
          [value]="champs.fonction_id"
          (valueChange)="set({ fonction_id: $event })"
        />
        <app-choice
          label="Installation"
          empty=""
          [choices]="listes.installations"
          [value]="champs.installation_id"
          (valueChange)="set({ installation_id: $event })"
        />
        <app-choice
          label="Groupe"
          empty=""
          [choices]="listes.groupes"
          [value]="champs.mf_id"
          (valueChange)="set({ mf_id: $event })"
        />
      </div>
      <button
        modalActions
        matButton="filled"
        type="button"
        [disabled]="!fills() || !!refus()"
        (click)="add()"
      >
        Ajouter
      </button>
    </app-modal>
  `,
  styleUrl: './addModeleDay.scss',
  imports: [ChoiceField, Field, MatButton, ModalFrame],
})
export class AddModeleDay {
  readonly modal = inject<Modal<Params, true>>(Modal);
  private readonly datacontext = inject(Datacontext);
  protected readonly listes = listesDe(this.datacontext);
  protected readonly values = signal<Defauts>(this.modal.params.planning.defauts());

  protected readonly semaines = this.modal.params.grille.weeks
    .map(({ semaine, days }) => ({
      semaine,
      days: days.filter(
        (jour) => !jour.horaire_base_modele && (!this.modal.params.only || this.modal.params.only === jour),
      ),
    }))
    .filter(({ days }) => days.length);
  protected readonly selected = signal<ReadonlySet<ModeleDay>>(
    new Set(this.semaines.flatMap(({ days }) => days)),
  );
  protected readonly hasAbsence = computed(() =>
    this.semaines.some(({ days }) => days.some((jour) => !this.selected().has(jour))),
  );
  /** Days without a code stay empty. */
  protected readonly fills = computed(() =>
    this.semaines.some(({ days }) => days.some((jour) => this.codeOf(jour))),
  );
  protected readonly refus = computed(() => {
    const { debut, fin, pause_non_remu: pause } = this.values();
    return refusPause({ debut, fin, pause });
  });
  protected readonly timeOf = timeOf;
  protected readonly heureDeDuree = heureDeDuree;

  protected toggle(jour: ModeleDay): void {
    this.selected.update((selected) => toggled(selected, jour));
  }

  protected set(changed: Partial<Defauts>): void {
    this.values.update((values) => ({ ...values, ...changed }));
  }

  protected add(): void {
    const { planning, modele } = this.modal.params;
    const { horairecode_id: _, horairecode_abs_id, ...values } = this.values();
    planning.defauts.update((defauts) => ({ ...defauts, ...values, horairecode_abs_id }));
    for (const { semaine, days } of this.semaines) {
      for (const jour of days) {
        const code = this.codeOf(jour);
        if (!code) continue;
        const row = this.datacontext.horaire_base_modele.create(modele.id!, semaine, jour.day);
        Object.assign(row, values, { horairecode_id: code, personne_id: modele.personne_generate_id });
      }
    }
    this.modal.close(true);
  }

  private codeOf(jour: ModeleDay): number | null {
    const { horairecode_id, horairecode_abs_id } = this.values();
    return this.selected().has(jour) ? horairecode_id : horairecode_abs_id;
  }
}
