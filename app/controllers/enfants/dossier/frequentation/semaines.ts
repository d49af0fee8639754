import type { Entity } from '#domain/entities/index';
import { fromMonday, type Weekday } from '#domain/rules/cycle';
import { type CodeEntente, codeEntente } from '#domain/rules/ententes';
import { toTime } from '#kit/fields/write';
import { capitalized } from '#kit/text/capitalized';

type Contrat = Entity<'contrat'>;
type Ligne = Entity<'contrat_detail'>;
type Periode = Pick<Entity<'service'>, 'id' | 'description' | 'heure_debut'>;

/** Where a child is expected; a name stands once for all that share it. */
interface Lieu {
  groupe: string;
  installation: string;
}
interface JourSemaine extends Lieu {
  /** "Lun" */
  readonly dayDesc: string;
  readonly code: CodeEntente | '_';
}
interface ServiceSemaine extends Lieu {
  /** None outside school daycares. */
  readonly id: number | null;
  readonly nom: string;
  readonly jours: readonly JourSemaine[];
}
interface SemaineEntente extends Lieu {
  readonly id: number;
  readonly semaine_desc: string;
  readonly services: readonly ServiceSemaine[];
}

/** "2026-09-01 au 2027-06-23 (Aux 2 semaines)" */
export function periodeOf({ date_debut, date_fin, periodicite }: Contrat): string {
  const day = (date: Date) => date.toLocaleDateString('fr-CA');
  const cycle = (periodicite ?? 1) > 1 ? ` (Aux ${periodicite} semaines)` : '';
  if (!date_debut) return cycle.trim();
  return (date_fin ? `${day(date_debut)} au ${day(date_fin)}` : `Depuis le ${day(date_debut)}`) + cycle;
}

/**
 * The weeks of an agreement. In school daycares each holds the periods of the day from morning to evening, also those in
 * which the child is not expected yet.
 */
export function semainesEntente(
  contrat: Contrat,
  lignes: readonly Ligne[],
  periodes: readonly Periode[] | null,
): SemaineEntente[] {
  const weeks = Map.groupBy(lignes, ({ semaine }) => semaine ?? 1);
  const isEvery = weeks.size === 1 && weeks.has(1) && contrat.periodicite === 1;
  return [...weeks]
    .sort(([a], [b]) => a - b)
    .map(([id, rows]) => {
      const byService = Map.groupBy(rows, ({ service_id }) => (periodes ? service_id : null));
      const known = new Map(periodes?.map((periode) => [periode.id, periode]));
      const services = [...new Set([...byService.keys(), ...known.keys()])]
        .map((service) => ({ service, periode: known.get(service) }))
        .sort((a, b) => startOf(a.periode).localeCompare(startOf(b.periode)))
        .map(({ service, periode }): ServiceSemaine => {
          const jours = fromMonday.map((jour) => jourOf(contrat, byService.get(service) ?? [], jour));
          return {
            id: service,
            nom: periode?.description ?? (periodes ? 'Sans période' : ''),
            jours,
            ...shared(jours),
          };
        })
        // Outside any period nobody awaits a pupil; only what still says so is shown, to be corrected.
        .filter(({ id, jours }) => !periodes || known.has(id) || jours.some(({ code }) => code !== '_'));
      return {
        id,
        semaine_desc: isEvery ? 'Toutes les semaines' : String(id),
        services,
        ...shared(services, true),
      };
    });
}

/** The first week of the cycle that has no days yet. Weeks that stay from a longer cycle take nobody's place. */
export function semaineLibre(
  { periodicite }: Pick<Contrat, 'periodicite'>,
  lignes: readonly Pick<Ligne, 'semaine'>[],
): number | undefined {
  const used = new Set(lignes.map(({ semaine }) => semaine ?? 1));
  return Array.from({ length: periodicite ?? 1 }, (_, i) => i + 1).find((week) => !used.has(week));
}

/** "Lun" */
export const nomCourt = (jour: string): string => capitalized(jour.slice(0, 3));

/** The first row that expects the child tells where; without one, the last row does. */
function jourOf(contrat: Contrat, lignes: readonly Ligne[], jour: Weekday): JourSemaine {
  const ligne = lignes.find((row) => codeEntente(row, jour)) ?? lignes.at(-1);
  return {
    dayDesc: nomCourt(jour),
    code: (ligne && codeEntente(ligne, jour)) || '_',
    groupe: (ligne?.mf_id ? ligne.milieu_familial : contrat.milieu_familial)?.nom ?? '',
    installation: (ligne?.installation_id ? ligne.installation : contrat.installation)?.nom ?? '',
  };
}

/** Takes a name up that all parts share, and off the parts. `strict`: a part without a name counts too. */
function shared(parts: readonly Lieu[], strict = false): Lieu {
  const take = (field: keyof Lieu): string => {
    const found = new Set(parts.map((part) => part[field]).filter((name) => strict || name));
    if (found.size !== 1) return '';
    for (const part of parts) part[field] = '';
    return [...found][0]!;
  };
  return { groupe: take('groupe'), installation: take('installation') };
}

/** A period that nobody knows comes last. */
const startOf = (periode: Periode | undefined): string => toTime(periode?.heure_debut ?? 'PT23H59M');
