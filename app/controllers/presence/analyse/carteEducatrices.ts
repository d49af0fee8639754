/*
 * Lays the declared educators out as a grid of weekdays against times, where each count is a
 * button. The rows are worked out from `requise` and nothing is saved here: a click on a count
 * emits that very hour entity through `corrigee`, and the button below the grid emits `declaree`.
 * What follows from either is up to the parent.
 */
import { Component, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { live } from '#kit/entities/live';
import { toTime } from '#kit/fields/write';

type Heure = Entity<'presence_educatrice_requise_heure'>;

/**
 * Indexed by the day number of the data, where 0 is Sunday and 6 is Saturday, so the order of the
 * names must not change.
 */
const jours = ['Dimanche', 'Lundi', 'Mardi', 'Mercredi', 'Jeudi', 'Vendredi', 'Samedi'];

/** How many educators the office has declared for each time of the week. */
@Component({
  selector: 'app-carte-educatrices',
  template: `
    <h2>
      Éducatrices présentes
      @if (requise(); as requise) {
        aux {{ requise.interval }} minutes
      }
    </h2>
    <p>Base comparative manuelle</p>
    @if (requise()) {
      <div class="defile" tabindex="0" role="region" aria-label="Éducatrices présentes">
        <table>
          <thead>
            <tr>
              <th scope="col">Jour</th>
              @for (heure of rangees()[0]?.heures; track heure.id) {
                <th scope="col">{{ toTime(heure.heure) }}</th>
              }
            </tr>
          </thead>
          <tbody>
            @for (rangee of rangees(); track rangee.nom) {
              <tr>
                <th scope="row">{{ rangee.nom }}</th>
                @for (heure of rangee.heures; track heure.id) {
                  <td>
                    <button
                      type="button"
                      [disabled]="!canEdit()"
                      [attr.aria-label]="
                        rangee.nom + ', ' + toTime(heure.heure) + ' : ' + heure.educatrice_requise
                      "
                      (click)="corrigee.emit(heure)"
                    >
                      {{ heure.educatrice_requise }}
                    </button>
                  </td>
                }
              </tr>
            }
          </tbody>
        </table>
      </div>
    }
    @if (canDeclare()) {
      <button matButton="outlined" type="button" (click)="declaree.emit()">
        {{ requise() ? 'Réinitialiser' : 'Ajouter' }} les présences des éducatrices
      </button>
    }
  `,
  styleUrls: ['./carte.scss', './grilleTranches.scss'],
  imports: [MatButton],
})
export class CarteEducatrices {
  /**
   * Null means that nothing is declared: the table is left out and the button reads "Ajouter"
   * instead of "Réinitialiser".
   */
  readonly requise = input.required<Entity<'presence_educatrice_requise'> | null>();
  readonly canEdit = input(true);
  readonly canDeclare = input(true);
  readonly corrigee = output<Heure>();
  readonly declaree = output();

  /**
   * The table head takes its times from the first row, so the columns line up as long as each day
   * holds the same times.
   */
  protected readonly rangees = live(() => {
    const requise = this.requise();
    // With no declaration the list is empty and the filter callback never runs, which is what
    // `requise!` relies on. Days 0 and 6 are dropped unless `weekend` is set; with it, Sunday
    // comes first because the order is by day number. `toSorted` leaves the entity's own arrays as
    // they are.
    return (requise?.presence_educatrice_requise_day ?? [])
      .filter(({ day }) => requise!.weekend || (day !== 0 && day !== 6))
      .toSorted((a, b) => a.day! - b.day!)
      .map(({ day, presence_educatrice_requise_heure: heures }) => ({
        nom: jours[day!]!,
        heures: heures.toSorted((a, b) => toTime(a.heure).localeCompare(toTime(b.heure))),
      }));
  });
  protected readonly toTime = toTime;
}
