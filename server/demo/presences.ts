import { codeJour } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { dayNumber } from '#domain/rules/cycle';
import { clients } from '../accounts/clients.ts';
import type { Db } from '../db.ts';
import { at, day, demo, now, type Demo } from '../demo.ts';
import { joursEntente } from '../ententes/ententes.ts';
import { sql } from '../sql.ts';
import { periodeCourante } from '../presences/periodesEcole.ts';
import { clock, seconds } from '../time.ts';

/** Punches are kept for the last weeks; older days hold their records alone. */
const weeksOfPunches = 4;

/** A planned stay, in minutes of the day. */
interface Stay {
  personne: Row<'personne'>;
  arrival: number;
  departure: number;
  service_id?: number | null;
  isRemplacement?: boolean;
}

/** The attendance of children and employees, up to the present minute. */
export default demo(
  100_000,
  (d) => fillDays(d, d.size === 'large' && d.client === 'cpe' ? 3 * 365 : weeksOfPunches * 7),
  (d, db) => {
    sendHome(db);
    // Planned absences begin by themselves, also while nobody records anything.
    const [last] = db.all('presence_histo', sql`statut = 0 ORDER BY start_time DESC LIMIT 1`);
    const days = last ? dayNumber(new Date()) - dayNumber(new Date(last.start_time!)) : 0;
    if (days) fillDays(d, days - 1);
  },
);

/** Fills the days before today, and today. */
function fillDays(d: Demo, days: number) {
  const closed = new Set(d.all('ferie').map(({ date_ferie }) => date_ferie));
  const children = childrenOf(d, days);
  const employees = employeesOf(d);
  const record = recorderOf(d);
  for (let offset = -days; offset < 0; offset++) {
    const date = day(offset);
    if (closed.has(date)) continue;
    const time = new Date(date);
    for (const stay of [...children(time), ...employees(time)]) {
      if (d.random() < 0.91) record.stay(date, stay, stay.arrival, stay.departure);
      else record.absence(date, stay);
    }
  }
  fillToday(d, record, [...children(new Date()), ...employees(new Date())]);
}

/** Whoever was there when the database was left has gone home since. */
function sendHome(db: Db) {
  const left = db.all('presence_histo', sql`statut = 0 AND end_time IS NULL AND start_time < ${day()}`);
  for (const { personne_id, bc_id, installation_id, service_id, start_time } of left) {
    const date = day(0, start_time!);
    const evening = atMinute(date, 17 * 60 + 30);
    const fin = start_time! < evening ? evening : atMinute(date, 24 * 60 - 1);
    db.save('presence_fins', { personne_id, bc_id, installation_id, service_id, date, fin });
  }
}

/** Who is expected on a date, by the agreements: neither who has left nor twice who has changed groups. */
function childrenOf(d: Demo, days: number): (date: Date) => Stay[] {
  const services = d.client === 'ecole' ? d.all('service').filter(({ heure_debut }) => heure_debut) : [];
  const habits = new Map(
    d.all('contrat').map(({ id, personne_id }) => [
      id,
      {
        personne: d.one('personne', { id: personne_id })!,
        // Families have their habits: the same hours, give or take some minutes.
        arrival: 435 + Math.floor(d.random() * 110),
        departure: 935 + Math.floor(d.random() * 135),
      },
    ]),
  );
  const jours = Map.groupBy(joursEntente(d, day(-days), day()), ({ date }) => date);
  return (date) =>
    (jours.get(day(0, date)) ?? [])
      .filter(
        ({ code, semaine }) =>
          code && (!services.length || services.some(({ id }) => id === semaine.service_id)),
      )
      .map(({ code, contrat, semaine: { service_id } }) => {
        const { personne, arrival, departure } = habits.get(contrat.id)!;
        const isRemplacement = code === 'R';
        const service = services.find(({ id }) => id === service_id);
        if (!service) {
          const [from, to] = [around(d, arrival), around(d, departure)];
          return { personne, arrival: from, departure: to, isRemplacement };
        }
        const [from, to] = [service.heure_debut, service.heure_fin].map((text) => seconds(text!)! / 60);
        return {
          personne,
          service_id,
          isRemplacement,
          arrival: from! + Math.floor(d.random() * 20),
          departure: to! - Math.floor(d.random() * 10),
        };
      });
}

/** Who works on a date, by the schedule models. */
function employeesOf(d: Demo): (date: Date) => Stay[] {
  const minutes = (time: string | null) => Number(time!.slice(11, 13)) * 60 + Number(time!.slice(14, 16));
  // Some assignments still wait for somebody.
  const models = d.all('horaire_base_modele', sql`personne_id IS NOT NULL`).map((modele) => ({
    jour: modele.jour,
    arrival: minutes(modele.debut),
    departure: minutes(modele.fin),
    personne: d.one('personne', { id: modele.personne_id })!,
  }));
  return (date) =>
    models
      .filter(({ jour }) => jour === date.getDay())
      .map(({ arrival, departure, ...model }) => ({
        ...model,
        arrival: arrival - Math.floor(d.random() * 8),
        departure: departure + Math.floor(d.random() * 8),
      }));
}

const around = ({ random }: Demo, minute: number) => minute + Math.floor(random() * 21) - 10;

/**
 * By day, whoever should have come by now is there. Whoever looks in by night finds the house open all the same:
 * the children have come within the last hours. Some are always still awaited, the first child of all among them.
 */
function fillToday(d: Demo, record: Recorder, expected: Stay[]) {
  const minute = new Date().getHours() * 60 + new Date().getMinutes();
  const current = periodeCourante(d.all('service'))?.id;
  const byDay = minute >= 510 && minute < 1020;
  const first = expected[0]?.personne.id;
  const known = new Set(
    d.all('presence_histo', sql`start_time >= ${day()}`).map(({ personne_id }) => personne_id),
  );
  for (const stay of expected) {
    const chance = d.random();
    if (stay.personne.id === first || known.has(stay.personne.id)) continue;
    if (chance < 0.08) record.absence(day(), stay);
    else if (chance < 0.2) continue;
    else if (!byDay && (chance < 0.75 || stay.service_id)) {
      if (stay.service_id && stay.service_id !== current) continue;
      record.stay(day(), stay, Math.floor(minute - Math.min(minute, 150) * d.random()), null);
    } else if (byDay && stay.arrival < minute) {
      record.stay(day(), stay, stay.arrival, stay.departure < minute ? stay.departure : null);
    }
  }
}

const atMinute = (date: string, minute: number) => at(date, clock(minute));

type Recorder = ReturnType<typeof recorderOf>;

function recorderOf(d: Demo) {
  const bc_id = clients[d.client].id;
  const firstPunches = day(-7 * weeksOfPunches);
  const exportedBefore = day(-14);
  return {
    stay(
      date: string,
      { personne, service_id = null, isRemplacement }: Stay,
      arrival: number,
      departure: number | null,
    ) {
      const { id: personne_id, installation_id, mf_id, puce_id } = personne;
      const [debut, fin] = [atMinute(date, arrival), departure === null ? null : atMinute(date, departure)];
      const shared = { personne_id, bc_id, installation_id, service_id };
      d.add('presence_histo', {
        ...shared,
        mf_id,
        start_time: debut,
        end_time: fin,
        statut: 0,
        horairecode_id: isRemplacement ? codeJour.remplacement : codeJour.presence,
        date_load: fin ?? debut,
        imported: date < exportedBefore ? 2 : 0,
      });
      if (date < firstPunches) return;
      d.add('presence_debuts', { ...shared, date, debut, puce_id });
      if (fin) d.add('presence_fins', { ...shared, date, fin, puce_id });
    },

    absence(date: string, { personne, service_id = null }: Stay) {
      if (personne.personne_type_id !== -1) return;
      const { id: personne_id, installation_id, mf_id } = personne;
      d.add('presence_histo', {
        personne_id,
        bc_id,
        installation_id,
        mf_id,
        service_id,
        start_time: date,
        statut: 2,
        horairecode_id: d.pick([codeJour.absence, codeJour.maladie, codeJour.maladie, codeJour.vacances]),
        date_load: now(),
        imported: date < exportedBefore ? 2 : 0,
      });
    },
  };
}
