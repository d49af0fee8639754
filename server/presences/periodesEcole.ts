import type { Row } from '#domain/entities/index';
import { ordonner, periodeDe } from '#domain/rules/periodesEcole';
import type { Db } from '../db.ts';
import { seconds } from '../time.ts';

type Periode = Row<'service'>;

const minuteOf = (time: string | null) => (time === null ? null : (seconds(time) ?? 0) / 60);
const heuresOf = ({ heure_debut, heure_fin }: Periode) =>
  [minuteOf(heure_debut), minuteOf(heure_fin)] as const;

/** The periods of the school day from morning to evening, special days last. */
export const periodesOrdonnees = (db: Db): Periode[] => ordonner(db.all('service'), heuresOf);

/** The period with which the attendance screen opens now. */
export function periodeCourante(periodes: readonly Periode[]): Periode | null {
  const now = new Date();
  return periodeDe(ordonner(periodes, heuresOf), heuresOf, now.getHours() * 60 + now.getMinutes());
}
