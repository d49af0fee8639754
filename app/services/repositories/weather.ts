import { AbstractRepository } from './abstract.ts';
import { sorted } from './order.ts';

/** Today's weather. */
export class WeatherRepository {
  readonly base = new AbstractRepository('weather_mm_current');

  /** The cities from which each site chooses its own. */
  async getAllVilles(): Promise<{ readonly id: number; readonly nameFr: string }[]> {
    return sorted(await this.base.getFromSelect({ select: 'id,nameFr', forceRemote: true }), 'nameFr');
  }
}
