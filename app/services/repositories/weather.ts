import { AbstractRepository } from './abstract.ts';

/** Today's weather. */
export class WeatherRepository {
  readonly base = new AbstractRepository('weather_mm_current');
}
