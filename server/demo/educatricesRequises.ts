import { demo } from '../demo.ts';
import { isoDuration, seconds } from '../time.ts';

/** By hour, how many educators the first installation declares: too few in the late afternoon. */
const steps = [
  [7, 2],
  [7.5, 3],
  [8.5, 4],
  [16.5, 2],
  [17.5, 1],
] as const;

/** How many educators are there at each time of the week, as the office has declared it. */
export default demo(630_000, (d) => {
  if (d.client !== 'cpe') return;
  const [installation] = d.all('installation');
  const [opening, closing] = [installation!.heure_ouverture!, installation!.heure_fermeture!].map(
    (time) => seconds(time)! / 3600,
  ) as [number, number];
  const setting = d.add('presence_educatrice_requise', {
    installation_id: installation!.id,
    interval: 15,
    weekend: false,
  });
  for (const day of [1, 2, 3, 4, 5]) {
    const { id } = d.add('presence_educatrice_requise_day', {
      presence_educatrice_requise_id: setting.id,
      day,
    });
    for (let hour = opening; hour <= closing; hour += 0.25) {
      d.add('presence_educatrice_requise_heure', {
        presence_educatrice_requise_day_id: id,
        heure: isoDuration(hour * 3600),
        educatrice_requise: steps.findLast(([from]) => from <= hour)?.[1] ?? 1,
      });
    }
  }
});
