import type { Weather } from '../../services/serviceChart.ts';

/** Cells of a row of educators: 0 to 13. */
const numbers = Array.from({ length: 14 }, (_, n) => n);

/** How many educators the children present ask for, and how many there are. */
export const educatorRow = (required: number | undefined, present: number | undefined) => ({
  required,
  present,
  isEnough: (present ?? 0) >= (required ?? 0),
  cells: numbers.map((n) => ({ n, required: n <= (required ?? -1), filled: n <= (present ?? -1) })),
});

/** Qualified educators that the present number of required ones asks for. */
export const qualifiedTarget = (percent: number, required: number): number =>
  Math.ceil((percent / 100) * required);

export type WeatherClass = 'meteo-blue' | 'meteo-green' | 'meteo-yellow' | 'meteo-orange' | 'meteo-red';

/** How cautious a day outside must be; undefined when the feels-like temperature is no number. */
export function weatherClass(weather: Pick<Weather, 'feelslike'> | undefined): WeatherClass | undefined {
  if (!weather) return 'meteo-blue';
  const degrees = parseInt(String(weather.feelslike));
  if (Number.isNaN(degrees)) return undefined;
  if (degrees <= -28 || degrees >= 46) return 'meteo-red';
  if (degrees >= 40) return 'meteo-orange';
  return degrees <= -16 || degrees >= 30 ? 'meteo-yellow' : 'meteo-green';
}
