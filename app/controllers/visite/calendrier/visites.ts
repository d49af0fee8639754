import type { Entity } from '#domain/entities/index';
import type { CalendarEntry } from '#kit/calendar/entry';
import { onDay } from '#kit/fields/onDay';
import { today } from '#kit/timing/house';

type Visite = Entity<'visitemf'>;
type Milieu = Entity<'milieu_familial'>;

/** A visit as the calendar shows it. */
export interface Rendezvous extends CalendarEntry {
  readonly visite: Visite;
  readonly title: string;
  readonly milieu: Milieu | null;
  readonly adresse: string;
  readonly telephone: string;
  /** The visit has no end of its own. */
  readonly noEnd: boolean;
}

const demiHeure = 30 * 60_000;

function nextDay(day: Date): Date {
  return new Date(day.getFullYear(), day.getMonth(), day.getDate() + 1);
}

/** When a visit stands on the calendar; one without a start takes the whole day. */
export function horaire({ ladate, debut, fin }: Pick<Visite, 'ladate' | 'debut' | 'fin'>) {
  const day = ladate ?? debut ?? today();
  if (!debut) return { start: day, end: nextDay(day), allDay: true, noEnd: true };
  const start = onDay(day, debut);
  const end = fin ? onDay(day, fin) : new Date(start.getTime() + demiHeure);
  return { start, end, allDay: false, noEnd: !fin };
}

/** Stored colours begin with their alpha: `#FF3C7A9E`. */
export function determineColor(color: string | null | undefined): { colour: string; textColour: string } {
  if (!color) return { colour: '#000099', textColour: '#FFFFFF' };
  const colour = color.length > 7 ? color.replace('#FF', '#') : color;
  return { colour, textColour: calculateLuminosity(colour) < 40 ? '#FFFFFF' : '#000000' };
}

/** How bright people see a colour, from 0 to 255. */
function calculateLuminosity(color: string): number {
  const [red, green, blue] = [1, 3, 5].map((at) => parseInt(color.slice(at, at + 2), 16));
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

const genAdresse = (milieu: Pick<Milieu, 'adresse' | 'ville' | 'code_postal'> | null): string =>
  milieu ? [milieu.adresse, milieu.ville, milieu.code_postal].filter(Boolean).join(' ') : '';

/** `telephones`: that of each provider, by her home daycare. */
export function rendezvous(visite: Visite, telephones: ReadonlyMap<string | null, string>): Rendezvous {
  const { domainevaleur: type, milieu_familial: milieu } = visite;
  return {
    id: visite.id!,
    visite,
    title: type?.description ?? '',
    milieu,
    adresse: genAdresse(milieu),
    telephone: telephones.get(visite.mf_id) ?? '',
    ...horaire(visite),
    ...determineColor(type?.color),
  };
}
