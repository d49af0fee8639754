import type { Entity } from '#domain/entities/index';
import { weekdays } from '#domain/rules/cycle';
import { opaque } from '#domain/rules/modeles';
import { capitalized } from '#kit/text/capitalized';
import { AbstractRepository } from './abstract.ts';

type JourModele = Entity<'horaire_base_modele'>;

export interface ModeleGrid {
  readonly weeks: readonly ModeleWeek[];
  /** Some cell holds a model day. */
  readonly hasData: boolean;
}
interface ModeleWeek {
  readonly semaine: number;
  readonly days: readonly ModeleDay[];
}
export interface ModeleDay {
  /** From 0, Sunday. */
  readonly day: number;
  readonly desc: string;
  readonly horaire_base_id: number;
  readonly horaire_base_modele?: JourModele;
  readonly backgroundColor?: string;
  readonly color?: string;
}

/** Days of schedule models. */
export class HoraireBaseModeleRepository {
  readonly base = new AbstractRepository('horaire_base_modele');
  private readonly modeles = new AbstractRepository('horaire_base');

  create(horaire_base_id: number, semaine: number, jour: number): JourModele {
    return this.base.create({ horaire_base_id, semaine, jour });
  }

  getHoraireById(id: number, forceRemote = false): Promise<JourModele | null> {
    return this.base.getById(id, forceRemote);
  }

  /** The cached days of a model, week by week of its cycle; `weekend`: from Sunday to Saturday. */
  buildModeleGrid(id: number, weekend = false): ModeleGrid {
    const cycle = this.modeles.getLocalById(id)?.cycle_horaire ?? 0;
    const rows = this.base.getAllLocalSync({
      predicate: { horaire_base_id: id, horaire_base_modele_id: null },
    });
    const weeks = Array.from({ length: Math.floor(cycle / 7) }, (_, week) => ({
      semaine: week + 1,
      days: (weekend ? [0, 1, 2, 3, 4, 5, 6] : [1, 2, 3, 4, 5]).map((day) =>
        cellOf(
          id,
          day,
          rows.find(({ semaine, jour }) => semaine === week + 1 && jour === day),
        ),
      ),
    }));
    const hasData = weeks.some(({ days }) => days.some((day) => day.horaire_base_modele));
    return { weeks, hasData };
  }
}

function cellOf(horaire_base_id: number, day: number, row: JourModele | undefined): ModeleDay {
  const backgroundColor = opaque(row?.horairecode?.color);
  const color = opaque(row?.horairecode?.font_color);
  return {
    day,
    desc: capitalized(weekdays[day]!),
    horaire_base_id,
    ...(row && { horaire_base_modele: row }),
    ...(backgroundColor && { backgroundColor }),
    ...(color && { color }),
  };
}
