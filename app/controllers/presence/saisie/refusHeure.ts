import { timeNow } from '#kit/timing/clock';
import type { Pointage } from '../jour/etat.ts';

const minute = 60_000;

/** Why an hour can't be that of a punch; nothing: it can. `pointages` are those of the day, in order. */
export function refusHeure(
  pointage: Pick<Pointage, 'typePresence' | 'punch'>,
  time: Date | null,
  pointages: readonly Pointage[],
  now = timeNow(),
): string | null {
  if (!time) return "L'heure est requise. Pour l'enlever, supprimez l'enregistrement.";
  // Clocks disagree a little.
  if (time.getTime() > now + minute) return "Cette heure n'est pas encore passée.";
  const at = pointages.findIndex(({ punch }) => punch === pointage.punch);
  if (pointage.typePresence === 'Fin') {
    const arrivee = pointages.slice(0, at).findLast(({ typePresence }) => typePresence === 'Debut');
    return arrivee?.dateHeure && time <= arrivee.dateHeure ? "Le départ doit suivre l'arrivée." : null;
  }
  const depart = pointages.slice(at + 1).find(({ typePresence }) => typePresence === 'Fin');
  return depart?.dateHeure && time >= depart.dateHeure ? "L'arrivée doit précéder le départ." : null;
}
