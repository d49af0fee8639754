import { plusDays } from '#domain/rules/cycle';
import { minutesQuart } from '#domain/rules/durees';
import { codeFerie } from '#domain/rules/modeles';
import { remplacementsDe } from '#domain/rules/remplacements';
import type { CalendarEntry } from '#kit/calendar/entry';
import { onDay } from '#kit/fields/onDay';
import { writeTime } from '#kit/fields/write';
import { absence } from '../horaires/listes.ts';
import { type Couleurs, couleursDe } from '../service/couleurs.ts';
import { type Horaire, plage } from '../service/temps.ts';

/** A shift as the calendar shows it. */
export interface Evenement extends CalendarEntry {
  readonly horaire: Horaire;
  readonly couleurs: Couleurs;
  readonly code: string;
  readonly installation: string;
  readonly groupe: string;
  readonly fonction: string;
  /** "TR 08:00 - 09:30" */
  readonly taches: readonly string[];
  readonly remplace_par: string;
  readonly remplacement_de: string;
  readonly to_replace: boolean;
  /** "07:30" */
  readonly heures: string;
}

/** The employee's own shifts, with what the others of `rows` tell of them: tasks, and who replaces whom. */
export function evenementsDe(rows: readonly Horaire[], personneId: string | null): Evenement[] {
  const taches = Map.groupBy(rows, ({ horaire_tache_id }) => horaire_tache_id);
  const remplacants = Map.groupBy(rows, ({ horaire_id }) => horaire_id);
  const known = new Map(rows.map((row) => [row.id, row]));
  return rows
    .filter(
      (row) => row.personne_id === personneId && row.type === 0 && row.start_time && !row.horaire_tache_id,
    )
    .map((horaire): Evenement => {
      // On the white ground of a month, an entry without a colour would be none.
      const { background, color } = couleursDe(horaire.horairecode, '#ffeeee');
      const [remplacant] = remplacementsDe(
        horaire.id,
        (id) => remplacants.get(id) ?? [],
        ({ horairecode }) => horairecode?.type === absence,
      );
      return {
        ...tempsDe(horaire),
        id: String(horaire.id),
        colour: background,
        textColour: color,
        horaire,
        couleurs: couleursDe(horaire.horairecode),
        code: horaire.horairecode?.description ?? '',
        installation: horaire.installation?.nom ?? '',
        groupe: horaire.milieu_familial?.nom ?? '',
        fonction: horaire.fonction?.description ?? '',
        taches: (taches.get(horaire.id) ?? []).map(
          (tache) => `${tache.horairecode?.code ?? ''} ${plage(tache.debut, tache.fin)}`,
        ),
        remplace_par: remplacant?.personne?.nomcomplet ?? '',
        remplacement_de: known.get(horaire.horaire_id)?.personne?.nomcomplet ?? '',
        to_replace: !remplacant?.personne_id && laissePlace(horaire.horairecode),
        heures: heuresTotales(horaire),
      };
    });
}

/** Who is away may be replaced; on a holiday nobody is sought. */
export const laissePlace = (code: Horaire['horairecode'] | undefined): boolean =>
  code?.type === absence && !codeFerie([code]);

/** Without hours the row is about its whole day. Only the time of day of the hours counts, and a night ends on the next day. */
function tempsDe({ start_time, debut, fin }: Horaire): Pick<Evenement, 'start' | 'end' | 'allDay'> {
  const day = start_time!;
  if (!debut) return { start: day, end: plusDays(day, 1), allDay: true };
  const [start, end] = [onDay(day, debut), onDay(day, fin ?? debut)];
  return { start, end: end < start ? plusDays(end, 1) : end, allDay: false };
}

const heuresTotales = (horaire: Horaire): string =>
  horaire.debut ? writeTime(new Date(2000, 0, 1, 0, Math.max(0, minutesQuart(horaire)))) : '';
