import type { Comptage } from '#domain/rules/analysePresences';
import { fermetureLe, ouvertureLe } from '#domain/rules/heuresOuverture';
import { refuse } from '../errors.ts';
import { compter, journeesOf, quartsDe } from './comptePresences.ts';
import type { Db } from '../db.ts';
import { joursFermes } from '../ententes/ententes.ts';
import { day, isoDuration, monday, seconds } from '../time.ts';

export interface Etape {
  readonly minute: number;
  readonly count: number;
}
export interface Declaration {
  readonly installationId: number;
  /** 5 or 15. */
  readonly interval: number;
  readonly weekend: boolean;
  /** Typed by the office, or taken from past attendance or from the schedules. */
  readonly source: readonly Etape[] | 'presence' | 'horaire';
}

const most = 30;
const weeksOfPresence = 4;

/** Writes how many educators an installation has at each time of the week, in the place of what it had. */
export function declarer(db: Db, { installationId, interval, weekend, source }: Declaration): void {
  const installation = db.one('installation', { id: installationId }) ?? refuse('Installation inconnue.');
  const lundi = monday();
  const ouverts = (weekend ? [0, 1, 2, 3, 4, 5, 6] : [1, 2, 3, 4, 5]).map((weekday) => {
    const date = day((weekday + 6) % 7, lundi);
    const opens = seconds(ouvertureLe(installation, date) ?? 'PT7H')! / 60;
    return { weekday, opens, closes: seconds(fermetureLe(installation, date) ?? 'PT18H')! / 60 };
  });
  // The days stand in one table: its columns reach from the first opening to the last closing.
  const opening = Math.min(...ouverts.map(({ opens }) => opens));
  const closing = Math.max(...ouverts.map(({ closes }) => closes));
  const slots = Array.from(
    { length: Math.floor((closing - opening) / interval) + 1 },
    (_, i) => opening + i * interval,
  );
  const counts =
    source === 'presence' || source === 'horaire'
      ? moyennes(db, installationId, slots, { interval, source })
      : () => slots.map((slot) => etapeDe(source, slot));
  remove(db, installationId);
  const setting = db.save('presence_educatrice_requise', {
    installation_id: installationId,
    interval,
    weekend,
  });
  for (const { weekday, opens, closes } of ouverts) {
    const { id } = db.save('presence_educatrice_requise_day', {
      presence_educatrice_requise_id: setting.id,
      day: weekday,
    });
    for (const [i, count] of counts(weekday).entries()) {
      const isOpen = opens <= slots[i]! && slots[i]! <= closes;
      db.save('presence_educatrice_requise_heure', {
        presence_educatrice_requise_day_id: id,
        heure: isoDuration(slots[i]! * 60),
        educatrice_requise: isOpen ? Math.min(most, count) : 0,
      });
    }
  }
}

/** A step holds until the next one. */
export const etapeDe = (etapes: readonly Etape[], slot: number): number =>
  etapes.toSorted((a, b) => a.minute - b.minute).findLast(({ minute }) => minute <= slot)?.count ?? 0;

function remove(db: Db, installation_id: number): void {
  for (const { id } of db.all('presence_educatrice_requise', { installation_id })) {
    const days = db.all('presence_educatrice_requise_day', { presence_educatrice_requise_id: id });
    const ids = days.map((one) => one.id);
    db.remove('presence_educatrice_requise_heure', { presence_educatrice_requise_day_id: ids });
    db.remove('presence_educatrice_requise_day', { id: ids });
    db.remove('presence_educatrice_requise', { id });
  }
}

/** The educators of each weekday: on average over the last weeks, or as this week plans them. */
function moyennes(
  db: Db,
  installationId: number,
  slots: readonly number[],
  { interval, source }: { readonly interval: number; readonly source: 'presence' | 'horaire' },
) {
  const comptage: Comptage = {
    modeInstallation: 0,
    modeGroupeAge: 0,
    intervalMinute: interval,
    debutRounding: 0,
    finRounding: 0,
  };
  const count = (sejours: Parameters<typeof compter>[0]) => compter(sejours, slots, comptage);
  const first = monday();
  if (source === 'horaire')
    return (weekday: number) => count(quartsHabituels(db, installationId, day((weekday + 6) % 7, first)));
  const period = { debut: day(-7 * weeksOfPresence, first), fin: day(-1, first) };
  const jours = journeesOf(db, installationId, period, comptage).filter(
    ({ educatrices }) => educatrices.length,
  );
  return (weekday: number) => {
    const same = jours.filter(({ date }) => new Date(date).getDay() === weekday);
    const all = same.map(({ educatrices }) => count(educatrices));
    return slots.map((_, i) =>
      all.length ? Math.round(all.reduce((sum, counts) => sum + counts[i]!, 0) / all.length) : 0,
    );
  };
}

/** Who is planned on a day; a closed one says nothing of its weekday, so that of the nearest planned week stands in. */
function quartsHabituels(db: Db, installationId: number, date: string) {
  const fermes = joursFermes(db);
  const weeks = [0, ...Array.from({ length: 10 }, (_, i) => [i + 1, -i - 1]).flat()];
  for (const jour of weeks.map((offset) => day(7 * offset, date)).filter((one) => !fermes.has(one))) {
    const quarts = quartsDe(db, installationId, jour, jour);
    if (quarts.length || jour === date) return quarts;
  }
  return [];
}
