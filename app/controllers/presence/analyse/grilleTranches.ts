/*
 * Draws one group of the analysis as days against time slots and reports the slot that is clicked.
 * All cells are derived in `rangees` from the two inputs `groupe` and `vue`, so a change of either
 * redraws number, colour and spoken label together. The rules for numbers and ratios are in
 * `tranches.ts`; order, titles and wording are settled here.
 */
import { Component, computed, input, output } from '@angular/core';
import type { JourAnalyse, Regroupement, Tranche } from '#domain/rules/analysePresences';
import { archive } from './options.ts';
import { estEducatrices, montreRequises, nombreDe, ratioDe, ratios, type Vue } from './tranches.ts';

/**
 * Carries the source objects of the analysis, not the texts on screen, so the receiver can look up
 * further details from them.
 */
export interface TrancheChoisie {
  readonly jour: JourAnalyse;
  readonly tranche: Tranche;
  readonly groupe: Regroupement;
}

/** Days against time slots: how many are there, in the colour of the ratio. */
@Component({
  selector: 'app-grille-tranches',
  template: `
    <div class="defile" tabindex="0" role="region" [attr.aria-label]="groupe().Description">
      <table>
        <thead>
          <tr>
            <th scope="col">Jour</th>
            @for (heure of heures(); track heure) {
              <th scope="col">{{ heure }}</th>
            }
          </tr>
        </thead>
        <tbody>
          @for (rangee of rangees(); track $index) {
            <tr [class.avenir]="rangee.isAvenir">
              <th scope="row">{{ rangee.titre }}</th>
              @for (cellule of rangee.cellules; track $index) {
                <td>
                  <button
                    type="button"
                    [class]="cellule.ratio"
                    [attr.aria-label]="cellule.label"
                    (click)="choisie.emit({ jour: rangee.jour, tranche: cellule.tranche, groupe: groupe() })"
                  >
                    {{ cellule.nombre }}
                  </button>
                </td>
              }
            </tr>
          }
        </tbody>
      </table>
    </div>
  `,
  styleUrl: './grilleTranches.scss',
})
export class GrilleTranches {
  readonly groupe = input.required<Regroupement>();
  readonly vue = input.required<Vue>();
  readonly choisie = output<TrancheChoisie>();

  /**
   * The first day gives the column heads for all, so each day must have the same slots in the same
   * order. A group without days gets no time columns.
   */
  protected readonly heures = computed(
    () => this.groupe().Days[0]?.Times.map(({ TimeDesc }) => TimeDesc) ?? [],
  );
  protected readonly rangees = computed(() => {
    const [groupe, vue] = [this.groupe(), this.vue()];
    // The noun of the spoken label follows what is counted. A group of educators comes first,
    // whatever the view; required educators are next, and children are the rest.
    const [one, many] = estEducatrices(groupe)
      ? ['éducatrice', 'éducatrices']
      : montreRequises(groupe, vue)
        ? ['éducatrice requise', 'éducatrices requises']
        : ['enfant', 'enfants'];
    // Age group first, then date, which sorts correctly as ISO text. With a `DayDesc` of "Lundi"
    // and the date 2024-03-25 the title is "Lundi le 25"; the archive view shows the day alone. A
    // day is to come when its first ten characters are greater than those of `maintenant`, so
    // today is not, and the archive never marks one.
    return groupe.Days.toSorted((a, b) => a.GroupeAge - b.GroupeAge || a.Date.localeCompare(b.Date)).map(
      (jour) => ({
        jour,
        titre: vue.mode === archive ? jour.DayDesc : `${jour.DayDesc} le ${jour.Date.slice(8, 10)}`,
        isAvenir: vue.mode !== archive && jour.Date.slice(0, 10) > vue.maintenant.slice(0, 10),
        cellules: jour.Times.map((tranche) => {
          // Names the CSS class of the cell and the text that ends its label. When it is empty,
          // the label stops after the number.
          const ratio = ratioDe(tranche, jour, groupe, vue);
          const nombre = nombreDe(tranche, groupe, vue);
          // Zero is singular in French, hence `> 1`: "0 enfant", "1 enfant", "2 enfants".
          const what = `${jour.DayDesc}, ${tranche.TimeDesc} : ${nombre} ${nombre > 1 ? many : one}`;
          return { tranche, nombre, ratio, label: ratio ? `${what}, ${ratios[ratio]}` : what };
        }),
      }),
    );
  });
}
