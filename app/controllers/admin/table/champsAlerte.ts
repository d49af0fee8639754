import { Component, computed, inject, input } from '@angular/core';
import { uniteRappel } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { premiersReglages } from '#domain/rules/rappels';
import { ProblemsOf } from '#kit/entities/problemsOf';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { live } from '#kit/entities/live';
import { Datacontext } from '../../../services/datacontext.ts';
import { frequences, notifications } from '../service/alertes.ts';

/** What one alert of the client says, to whom, and how long before. */
@Component({
  selector: 'app-champs-alerte',
  template: `
    @if (isNew()) {
      <app-choice
        label="Alerte"
        [choices]="choices()"
        [value]="alerte().rappel_id"
        (valueChange)="choose($event!)"
      />
    } @else {
      <app-field kind="text" label="Alerte" readonly [value]="alerte().rappel?.description ?? ''" />
    }
    <app-field
      kind="text"
      label="Sujet"
      required
      [(value)]="alerte().sujet"
      [problemsOf]="[alerte(), 'sujet']"
    />
    <app-choice label="Notification" [choices]="destinataires()" [(value)]="alerte().statut" />
    @if (suivi(); as suivi) {
      <div class="delai">
        <app-field
          kind="whole"
          [min]="0"
          [max]="999"
          label="Délai d'alerte"
          [(value)]="suivi.unite_rappel"
          [problemsOf]="[suivi, 'unite_rappel']"
        />
        <app-choice label="Unité du délai" [choices]="unites" [(value)]="suivi.frequence_rappel" />
      </div>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 12px;
    }
    .delai {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: 12px;
    }
  `,
  imports: [ChoiceField, Field, ProblemsOf],
})
export class ChampsAlerte {
  private readonly datacontext = inject(Datacontext);
  readonly alerte = input.required<Entity<'rappel_bc'>>();
  readonly isNew = input.required<boolean>();
  /** Those that nobody uses yet. */
  readonly available = input.required<readonly Entity<'rappel'>[]>();

  protected readonly unites = [
    uniteRappel.aucune,
    uniteRappel.ans,
    uniteRappel.jours,
    uniteRappel.mois,
    uniteRappel.semaines,
  ].map((unit) => frequences.find(({ value }) => value === unit)!);
  protected readonly choices = computed(() =>
    this.available().map(({ id, description }) => ({ value: id!, text: description ?? '' })),
  );
  protected readonly destinataires = live(() => {
    const type = this.alerte().rappel?.type;
    return type ? notifications(type) : [];
  });
  /** The follow-up whose reminder this is. */
  protected readonly suivi = live(() => {
    const { suivi_type, sub_type } = this.alerte().rappel ?? {};
    return suivi_type
      ? this.datacontext.suivi.base.getFirstLocal({ predicate: { suivi_type, sub_type } })
      : null;
  });

  protected choose(id: number): void {
    const rappel = this.available().find((one) => one.id === id)!;
    Object.assign(this.alerte(), premiersReglages(rappel));
  }
}
