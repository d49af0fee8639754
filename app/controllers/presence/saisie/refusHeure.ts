import { houseTime } from '#kit/timing/house';
import type { Pointage } from '../jour/etat.ts';

const minute = 60_000;

/** Why an hour can't be that of a punch; nothing: it can. `pointages` are those of the day, in order. */
export function refusHeure(
  pointage: Pick<Pointage, 'typePresence' | 'punch'>,
  time: Date | null,
  pointages: readonly Pointage[],
  now = houseTime().getTime(),
): string | null {
  if (!time) return "L'heure est requise. Pour l'enlever, supprimez l'enregistrement.";
  // Clocks disagree a little.
  if (time.getTime() > now + minute) return "Cette heure n'est pas encore passée.";
  const at = pointages.findIndex(({ punch }) => punch === pointage.punch);
  const isFin = pointage.typePresence === 'Fin';
  // An arrival within another stay counts for nothing: who is there would be shown as gone.
  const other = isFin ? 'Debut' : 'Fin';
  const before = pointages.slice(0, at).findLast(({ typePresence }) => typePresence === other)?.dateHeure;
  const after = pointages.slice(at + 1).find(({ typePresence }) => typePresence === other)?.dateHeure;
  if (isFin) {
    if (before && time <= before) return "Le départ doit suivre l'arrivée.";
    return after && time > after ? "Le départ doit précéder l'arrivée suivante." : null;
  }
  if (after && time >= after) return "L'arrivée doit précéder le départ.";
  return before && time < before ? "L'arrivée doit suivre le départ précédent." : null;
}
