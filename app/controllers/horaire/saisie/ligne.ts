import { type Signal, computed, signal, untracked } from '@angular/core';
import type { Entity as Tracked } from 'breeze-client';
import { exportation } from '#domain/entities/codes';
import type { StoredOf } from '#domain/entities/index';
import { dayNumber } from '#domain/rules/cycle';
import { markDeleted, takeBack } from '#kit/entities/saves';
import { onDay } from '#kit/fields/onDay';
import type { Ft } from '../service/temps.ts';

interface Heures {
  readonly debut: Date;
  readonly fin: Date;
}

/** Both on the row's day; none while one is missing. */
function heuresDe({ start_time, debut, fin }: Ft): Heures | null {
  if (!debut || !fin) return null;
  const day = start_time ?? debut;
  return { debut: onDay(day, debut), fin: onDay(day, fin) };
}

export const isAdded = (row: Ft): boolean => (row as unknown as Tracked).entityAspect.entityState.isAdded();

/** A timesheet row in an editor, with what only the editor needs to know of it. */
export class LigneFt {
  readonly row: Ft;
  /** Pauses are typed without their sign. */
  private readonly isNegative = signal(false);
  /** The hours from which a change can be cut off as a row of its own. */
  private readonly reference = signal<Heures | null>(null);
  /** The code of what is cut off. */
  readonly newHorairecode = signal<number | null>(null);

  constructor(row: Ft) {
    this.row = row;
    untracked(() => this.refer());
    this.isNegative.set((row.pause_non_remu ?? 0) < 0);
  }

  /** The hours of a stored row were changed, and still meet the old ones. */
  readonly canSplit: Signal<boolean> = computed(() => {
    const [old, now] = [this.reference(), heuresDe(this.row)];
    if (!old || !now || isAdded(this.row)) return false;
    const isMoved = +old.debut !== +now.debut || +old.fin !== +now.fin;
    return isMoved && now.debut < old.fin && old.debut < now.fin;
  });

  /** The hours as they stand are the ones to start from. */
  refer(): void {
    this.reference.set(heuresDe(this.row));
  }

  /**
   * Leaves the row what its old and its new hours share, and gives the hours that were won or lost, for rows with the
   * other code.
   */
  split(): Heures[] {
    const [old, now] = [untracked(this.reference), heuresDe(this.row)];
    if (!old || !now) return [];
    const cut = [
      { debut: new Date(Math.min(+old.debut, +now.debut)), fin: new Date(Math.max(+old.debut, +now.debut)) },
      { debut: new Date(Math.min(+old.fin, +now.fin)), fin: new Date(Math.max(+old.fin, +now.fin)) },
    ];
    this.row.debut = cut[0]!.fin;
    this.row.fin = cut[1]!.debut;
    this.refer();
    return cut.filter(({ debut, fin }) => debut < fin);
  }

  setPause(hours: number | null): void {
    this.row.pause_non_remu = pauseSaisie(hours, untracked(this.isNegative));
  }

  /** A pause below zero adds time. */
  reversePauseNumber(): void {
    const { pause_non_remu } = this.row;
    if (!pause_non_remu) return;
    this.isNegative.set(pause_non_remu > 0);
    this.row.pause_non_remu = -pause_non_remu;
  }
}

/** Hours as they are kept: to about the minute, with the sign of before. Nobody has a pause of more than 99 hours. */
export function pauseSaisie(hours: number | null, isNegative: boolean): number | null {
  if (hours === null || Math.abs(hours) > 99) return null;
  const size = Math.abs(hours);
  const rounded = Number(size.toPrecision(size >= 10 ? 4 : size >= 1 ? 3 : 2));
  return isNegative && rounded ? -rounded : rounded;
}

/** Values of the row beside this one that stands for hours that were cut off. */
export const coupee = (
  { start_time, type_ft, personne_id, installation_id, fonction_id, bc_id }: Ft,
  hours: Heures,
  horairecode_id: number | null,
): Partial<StoredOf<'presence_ft'>> => ({
  start_time,
  type_ft,
  personne_id,
  installation_id,
  fonction_id,
  bc_id,
  horairecode_id,
  ...hours,
  pause_non_remu: 0,
});

/** Payroll has nothing to do with the row yet: it can still go, or come back. */
export const isLibre = ({ export: state }: Ft): boolean => !state;

/** Takes a row away. One that was copied stays, crossed out, so that the next copy does not bring it back. */
export function retirer(row: Ft): void {
  if (isAdded(row)) takeBack([row]);
  else if (row.imported) row.statut = 0;
  else markDeleted(row as unknown as Tracked);
}

/** Payroll must hear of the change of a row that it has. `day`: the whole official day goes anew. */
export function aExporter(row: Ft, day: readonly Ft[] = []): void {
  if (row.export !== exportation.faite) return;
  const others = day.filter(
    ({ personne_id, start_time }) =>
      personne_id === row.personne_id && dayNumber(start_time!) === dayNumber(row.start_time!),
  );
  for (const one of [row, ...others]) one.export = exportation.changeeDepuis;
}
