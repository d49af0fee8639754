/*
 * Draws the planned week handed in by the page and answers what the template asks about a cell,
 * such as its colours, its height or whether it is a holiday. Rows arrive through the two inputs,
 * while holidays and the period are read from Planning. Horaires provides Deplacement, Dialogues
 * and Planning, so dragging and dialogs here work on the same state as the page around the grid.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input } from '@angular/core';
import { de } from '#domain/rules/noms';
import { Avatar } from '#kit/avatar/avatar';
import { live } from '#kit/entities/live';
import { writeDate } from '#kit/fields/write';
import { EmptyIcon } from '#kit/icons/emptyIcon';
import { Icon } from '#kit/icons/icon';
import { anciennete } from '../../../common/texts.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { faceOf } from '../../../services/grids.ts';
import { couleursDe } from '../service/couleurs.ts';
import { jourCourt } from '../service/temps.ts';
import { Deplacement } from './deplacement.ts';
import { Dialogues } from './dialogues.ts';
import { ordre } from './options.ts';
import { Planning } from './planning.ts';
import { entreHeures, isInPeriode, type LigneEmploye, type Semaine } from './semaine.ts';

const hoursPerYear = 1664;

/** Employees below one another, days side by side. A click opens a day; shifts can be dragged to somebody else. */
@Component({
  selector: 'app-grille',
  templateUrl: './grille.html',
  styleUrl: './grille.scss',
  imports: [Avatar, EmptyIcon, Icon, NgTemplateOutlet],
})
export class Grille {
  /**
   * A template reaches class members but not imports, hence the fields that merely repeat an
   * imported name.
   */
  protected readonly de = de;
  private readonly datacontext = inject(Datacontext);
  protected readonly deplacement = inject(Deplacement);
  protected readonly dialogues = inject(Dialogues);
  protected readonly planning = inject(Planning);
  readonly semaine = input.required<Semaine>();
  readonly lignes = input.required<readonly LigneEmploye[]>();

  protected readonly ordre = ordre;
  protected readonly entreHeures = entreHeures;
  protected readonly faceOf = faceOf;
  /** Made once: every cell asks for them. */
  protected readonly titres = computed(
    () => new Map(this.semaine().jours.map((date) => [+date, jourCourt(date)])),
  );
  /**
   * Keyed by code id, so that a cell looks its colours up instead of working them out again.
   */
  protected readonly couleurs = live(
    () => new Map(this.datacontext.horairecode.getAllLocalSync().map((code) => [code.id, couleursDe(code)])),
  );
  protected readonly ancienneteDe = (hours: number) => anciennete(hours, hoursPerYear);
  /**
   * The map is keyed by the text of a date: two Date objects of the same day would be different
   * keys.
   */
  protected readonly isFerie = (date: Date) => this.planning.feries().has(writeDate(date));
  /**
   * Needs a period, without which Planning builds no week. A week at the edge of a period can hold
   * days outside it.
   */
  protected readonly isShown = (date: Date) => isInPeriode(this.planning.periode()!, date);
  /** As high as the shifts of the fullest day, whatever the other days hold. */
  protected readonly heightOf = ({ lines }: { readonly lines: number }) => lines * 23 + 7;
}
