import type { Entity } from '#domain/entities/index';
import { writeDate } from '#kit/fields/write';
import { type Couleurs, couleursDe } from '../service/couleurs.ts';
import { type Combinaison, memeLigne } from '../service/ftService.ts';
import { type Ft, jourCourt, minutesFt, somme } from '../service/temps.ts';

/** What an employee noted on one day under one installation, function and code. */
export interface JourLigne {
  readonly jour: Date;
  /** "lun. 05" */
  readonly day: string;
  readonly minutes: number;
  readonly fteIds: readonly number[];
  readonly note: boolean;
}

export interface LigneFte extends Combinaison {
  /** Negative for hours that no stored line holds. */
  readonly id: number;
  readonly line_order: number;
  readonly installation_nom: string;
  readonly fonction_description: string;
  readonly horairecode_description: string;
  readonly couleurs: Couleurs;
  readonly weeks: readonly (readonly JourLigne[])[];
  readonly minutes: number;
  readonly fteIds: readonly number[];
}

type Source = Pick<
  Entity<'presence_ft_ligne'>,
  'installation_id' | 'fonction_id' | 'horairecode_id' | 'installation' | 'fonction' | 'horairecode'
> & { readonly id: number | null; readonly line_order: number | null };

/** A line as it shows, with the rows of its installation, function and code on the days of the period. */
function setupLigne(ligne: Source, days: readonly Date[], fts: readonly Ft[]): LigneFte {
  const { id, line_order, installation_id, fonction_id, horairecode_id, horairecode } = ligne;
  const rows = fts.filter((row) => memeLigne(ligne, row));
  const cells = days.map((jour): JourLigne => {
    const date = writeDate(jour);
    const own = rows.filter(({ start_time }) => writeDate(start_time!) === date);
    return {
      jour,
      day: jourCourt(jour),
      minutes: somme(own, minutesFt),
      fteIds: own.map((row) => row.id!),
      note: own.some(({ note_employe }) => note_employe),
    };
  });
  return {
    id: id!,
    line_order: line_order ?? 1,
    installation_id,
    fonction_id,
    horairecode_id,
    installation_nom: ligne.installation?.nom ?? 'Aucune installation',
    fonction_description: ligne.fonction?.description ?? 'Aucune fonction',
    horairecode_description: horairecode?.description ?? "Aucun code d'horaire",
    couleurs: couleursDe(horairecode, '#56605f'),
    weeks: [cells.slice(0, 7), cells.slice(7)].filter((week) => week.length),
    minutes: somme(cells, ({ minutes }) => minutes),
    fteIds: cells.flatMap(({ fteIds }) => fteIds),
  };
}

/** Every line of an employee, and one for each kind of hours that none of them holds. */
export function toutesLesLignes(
  lignes: readonly Source[],
  days: readonly Date[],
  fts: readonly Ft[],
  orderOf: (horairecodeId: number | null) => number,
): LigneFte[] {
  // Two devices may have made the same line: its hours count once.
  const stored = lignes
    .filter((ligne, index) => lignes.findIndex((other) => memeLigne(other, ligne)) === index)
    .map((ligne) => setupLigne(ligne, days, fts));
  const others: Source[] = [];
  for (const row of fts) {
    if ([...lignes, ...others].some((ligne) => memeLigne(ligne, row))) continue;
    const { installation_id, fonction_id, horairecode_id, installation, fonction, horairecode } = row;
    others.push({
      id: -1 - others.length,
      line_order: orderOf(horairecode_id),
      installation_id,
      fonction_id,
      horairecode_id,
      installation,
      fonction,
      horairecode,
    });
  }
  return [...stored, ...others.map((ligne) => setupLigne(ligne, days, fts))].sort(
    (a, b) =>
      a.line_order - b.line_order || a.horairecode_description.localeCompare(b.horairecode_description, 'fr'),
  );
}

/** Hours by name, where there are any. */
export function totauxPar(lignes: readonly LigneFte[], nameOf: (ligne: LigneFte) => string) {
  return [...Map.groupBy(lignes, nameOf)]
    .map(([nom, rows]) => ({ nom, total: somme(rows, ({ minutes }) => minutes) }))
    .filter(({ total }) => total > 0)
    .sort((a, b) => a.nom.localeCompare(b.nom, 'fr'));
}
