import { Component, booleanAttribute, computed, inject, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { statutFt } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import type { Choice } from '#kit/fields/choice';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { onDay } from '#kit/fields/onDay';
import { timeOf, writeTime } from '#kit/fields/write';
import { media } from '#kit/media/media';
import { FtService } from '../service/ftService.ts';
import { abrege } from '../service/temps.ts';
import type { LigneFt } from './ligne.ts';

export type Champ = 'code' | 'debut' | 'fin' | 'pause' | 'installation' | 'fonction';

const choicesOf = <T extends { readonly id: number | null }>(
  rows: readonly T[],
  text: (row: T) => string | null,
): Choice<number>[] => rows.map((row) => ({ value: row.id!, text: text(row) ?? '' }));

/** The cells of a timesheet row that all editors share. Cells marked `avant` stand before them, others behind. */
@Component({
  selector: 'tr[appRangeeFt]',
  templateUrl: './rangeeFt.html',
  styleUrl: './rangeeFt.scss',
  imports: [ChoiceField, Field, MatButton],
  host: { '[class.retiree]': 'isRetiree()' },
})
export class RangeeFt {
  private readonly ftService = inject(FtService);
  readonly ligne = input.required<LigneFt>();
  readonly canEdit = input(false, { transform: booleanAttribute });
  /** The functions that the employee holds. */
  readonly fonctions = input.required<readonly Entity<'fonction'>[]>();
  /** Without the hours: only the day's total is shown, elsewhere. */
  readonly sansHeures = input(false, { transform: booleanAttribute });
  /** Other columns stand beside these: long names are cut. */
  readonly court = input(false, { transform: booleanAttribute });
  readonly changed = output<Champ>();
  /** The user wants the changed hours as a row of their own. */
  readonly duplicated = output();

  protected readonly isWide = media('(min-width: 992px)');
  protected readonly row = computed(() => this.ligne().row);
  protected readonly isRetiree = computed(() => this.row().statut !== statutFt.comptee);
  protected readonly codes = choicesOf(
    this.ftService.getHoraireCodesFiltered(),
    ({ description }) => description,
  );
  protected readonly installations = choicesOf(this.ftService.getInstallations(), ({ nom }) => nom);
  /** Who replaces a colleague may have worked as what she does not hold herself. */
  protected readonly fonctionsOffertes = computed(() => {
    const { fonction } = this.row();
    const isOther = fonction && this.fonctions().every(({ id }) => id !== fonction.id);
    return choicesOf([...this.fonctions(), ...(isOther ? [fonction] : [])], ({ description }) => description);
  });
  /** Phones have room for whole names, and show no title over short ones. */
  protected readonly nomDe = (nom: string | null | undefined) =>
    this.isWide() && this.court() ? abrege(nom) : nom;
  protected readonly writeTime = writeTime;
  protected readonly timeOf = timeOf;

  protected set(
    field: 'horairecode_id' | 'installation_id' | 'fonction_id',
    value: number | null,
    champ: Champ,
  ): void {
    this.row()[field] = value;
    this.changed.emit(champ);
  }

  protected setHeure(field: 'debut' | 'fin', duration: string | null): void {
    this.row()[field] = onDay(this.row().start_time!, duration);
    this.changed.emit(field);
  }

  protected setPause(hours: number | null): void {
    this.ligne().setPause(hours);
    this.changed.emit('pause');
  }

  protected reversePauseNumber(): void {
    this.ligne().reversePauseNumber();
    this.changed.emit('pause');
  }
}
