/*
 * Stands in for the analysis over several weeks while there is none to show: it tells the status,
 * and lets the user set the options and start the compilation. The sign of `statut` divides the
 * panel. From 0 up the request is under way and the panel shows the date of the status; below 0 it
 * offers the start button and the options. State is held by the injected `Archive`, which also
 * receives the changes, while starting and the advanced options are left to the parent as outputs.
 */
import { Component, computed, inject, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatButtonToggle, MatButtonToggleGroup } from '@angular/material/button-toggle';
import { ChoiceField } from '#kit/fields/choice';
import { Dots } from '#kit/loading/dots';
import { Archive } from './archive.ts';

/**
 * Keyed by status. 0 and 1 read the same to the user, and -2 and -1 are the two from which a
 * compilation can be started, the latter after an error.
 */
const textes: Readonly<Record<number, string>> = {
  [-2]: "Aucune analyse des présences n'est disponible.",
  [-1]: "Une erreur est survenue lors de la compilation de l'analyse.",
  0: "La compilation de l'analyse des présences a été demandée.",
  1: "La compilation de l'analyse des présences a été demandée.",
  2: "La compilation des données de l'analyse des présences est en cours.",
};

/** Where the analysis over several weeks stands while there is none to show, and how it will be made. */
@Component({
  selector: 'app-panneau-archive',
  template: `
    @if (archive.reglages(); as reglages) {
      <section>
        <h2>Analyse des présences</h2>
        <p role="status">{{ texte() }}</p>
        <p>
          L'analyse des présences portant sur une période de {{ reglages.nombreSemaine }} semaines ({{
            reglages.dateDebut
          }}
          au {{ reglages.dateFin }}),<br />
          la compilation des données peut prendre plusieurs minutes.
        </p>
        @if (reglages.statut >= 0) {
          <p>
            En date du {{ reglages.dateStatut.slice(0, 16).replace('T', ' ') }}
            @if (archive.checking()) {
              <app-dots />
            }
          </p>
        } @else {
          <button matButton="filled" type="button" (click)="executee.emit()">
            {{ reglages.statut === -1 ? "Exécuter l'analyse de nouveau" : "Exécuter l'analyse" }}
          </button>
        }
      </section>
      @if (reglages.statut < 0) {
        <section>
          <h2>Options</h2>
          <p id="presence-educatrices">Présence des éducatrices</p>
          <mat-button-toggle-group
            hideSingleSelectionIndicator
            aria-labelledby="presence-educatrices"
            [value]="reglages.modeEducatrice"
            (change)="archive.change({ modeEducatrice: $event.value })"
          >
            <mat-button-toggle [value]="0">Base comparative manuelle</mat-button-toggle>
            <mat-button-toggle [value]="1">Présences réelles</mat-button-toggle>
          </mat-button-toggle-group>
          <app-choice
            label="Cible pour le nombre d'éducatrices respectant le ratio de façon exacte"
            [choices]="cibles()"
            [value]="reglages.cibleSemaine"
            (valueChange)="archive.change({ cibleSemaine: $event! })"
          />
          <button matButton="outlined" type="button" (click)="options.emit()">Options avancées</button>
        </section>
      }
    }
  `,
  styleUrls: ['./carte.scss', './panneauArchive.scss'],
  imports: [ChoiceField, Dots, MatButton, MatButtonToggle, MatButtonToggleGroup],
})
export class PanneauArchive {
  /**
   * Each control passes `change` just the field it sets, such as `{ cibleSemaine }`. Until
   * `reglages()` has a value the template renders nothing.
   */
  protected readonly archive = inject(Archive);
  /**
   * Its button exists while the status is below 0, so nothing is emitted from here during a
   * compilation. At -1 it reads "Exécuter l'analyse de nouveau".
   */
  readonly executee = output();
  readonly options = output();
  /**
   * A status without a text, such as 3, gives an empty line instead of "undefined".
   */
  protected readonly texte = computed(() => textes[this.archive.statut()] ?? '');
  /**
   * Turns the targets into choices whose value is `nombre`, the same number that `cibleSemaine`
   * holds, so the current one shows as selected. Without settings the list is empty.
   */
  protected readonly cibles = computed(() =>
    (this.archive.reglages()?.cibles ?? []).map(({ nombre, description }) => ({
      value: nombre,
      text: description,
    })),
  );
}
