import { typeSondage } from '../entities/codes.ts';
import { dayNumber, type Moment } from './cycle.ts';

interface Sondage {
  readonly type: number | null;
  readonly dateDebut: Moment | null;
  readonly dateFin: Moment | null;
  readonly debut_inscription: Moment | null;
  readonly fin_inscription: Moment | null;
}

/** Parents can answer a survey from the moment when it opens up to the end of its last day. */
export const estOuvert = ({ debut_inscription, fin_inscription }: Sondage, now: Date): boolean =>
  !!debut_inscription &&
  !!fin_inscription &&
  new Date(debut_inscription) <= now &&
  dayNumber(now) <= dayNumber(fin_inscription);

/** Nobody can answer any more, and nobody is to be reminded. By SMS, parents answer up to the last day that is asked about. */
export const estTermine = (
  { type, dateFin, fin_inscription }: Pick<Sondage, 'type' | 'dateFin' | 'fin_inscription'>,
  now: Date,
): boolean => {
  const last = (type !== typeSondage.sms && fin_inscription) || dateFin;
  return !!last && dayNumber(last) < dayNumber(now);
};

/** The survey asks about this day. */
export const concerne = ({ dateDebut, dateFin }: Sondage, date: Date): boolean =>
  !!dateDebut &&
  !!dateFin &&
  dayNumber(dateDebut) <= dayNumber(date) &&
  dayNumber(date) <= dayNumber(dateFin);
