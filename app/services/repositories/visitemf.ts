import type { Entity } from '#domain/entities/index';
import { AbstractRepository } from './abstract.ts';

type Visite = Entity<'visitemf'>;

interface Horaire {
  readonly start: Date;
  readonly end: Date | null;
  readonly allDay: boolean;
}

/** Visits planned at home daycares. */
export class VisitemfRepository {
  readonly base = new AbstractRepository('visitemf');

  /** A new visit, planned by that person. */
  create(personne_id: string): Visite {
    return this.base.create({ id: `${personne_id}${Date.now()}`, personne_id });
  }

  /** When a visit takes place; one for the whole day has no hours. */
  setTime(visite: Visite, { start, end, allDay }: Horaire): void {
    const day = (offset: number) => new Date(start.getFullYear(), start.getMonth(), start.getDate() + offset);
    Object.assign(visite, {
      ladate: day(0),
      ladate_fin: day(1),
      debut: allDay ? null : start,
      fin: allDay ? null : end,
    });
  }

  /** The calendar writes the home daycare under one name and reads it under the other. */
  setMilieu(visite: Visite, mf_id: string | null): void {
    Object.assign(visite, { rsg_id: mf_id, mf_id });
  }
}
