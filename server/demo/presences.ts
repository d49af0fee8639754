import { codeJour, isAbsence, statutPresence, typeCode, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { clients } from '../accounts/clients.ts';
import type { Db } from '../db.ts';
import { at, day, demo, now, type Demo } from '../demo.ts';
import { joursEntente, joursFermes } from '../ententes/ententes.ts';
import { quartsOf } from '../horaires/quarts.ts';
import { endAnew } from '../presences/finsPeriodes.ts';
import { sql } from '../sql.ts';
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
  (d, db) => {
    const days = d.size === 'large' && d.client === 'cpe' ? 3 * 365 : weeksOfPunches * 7;
    fillDays(d, db, day(-days));
  },
  (d, db, last) => {
    sendHome(db);
    // A server that has run overnight has ended today's periods before anybody came.
    for (const service of db.all('service')) endAnew(db, service);
    fillDays(d, db, last);
  },
);

/**
 * Goes on to today from the day that was begun last, for all of whom nobody has recorded anything. Later days on which
 * people have recorded stays are theirs.
 */
function fillDays(d: Demo, db: Db, first: string) {
  const closed = joursFermes(d);
  const records = d.all('presence_histo', sql`start_time >= ${first}`);
  const lived = new Set(
    records.flatMap(({ statut, start_time }) =>
      statut === statutPresence.sejour && start_time! >= day(1, first) ? day(0, start_time!) : [],
    ),
  );
  const known = new Set(
    records.map((row) => [row.personne_id, row.service_id, day(0, row.start_time!)].join(' ')),
  );
  const isKnown = ({ personne, service_id = null }: Stay, date: string) =>
    known.has([personne.id, service_id, date].join(' '));
  const children = childrenOf(d, first);
  const employees = employeesOf(d, db, first);
  const away = plannedAbsences(d, first);
  const record = recorderOf(d, db);
  const expectedOn = (date: string) =>
    closed.has(date)
      ? []
      : [...children(date), ...employees(date)]
          .filter((stay) => !isKnown(stay, date))
          .map((stay) => ({ stay, away: away(stay, date) }));
  for (let date = first; date < day(); date = day(1, date)) {
    if (lived.has(date)) continue;
    for (const { stay, away } of expectedOn(date)) {
      if (away) record.absence(date, stay, away);
      else if (d.random() < 0.91) record.stay(date, stay);
      else record.absence(date, stay);
    }
  }
  // What is planned for today begins by itself.
  fillToday(
    d,
    record,
    expectedOn(day()).flatMap(({ stay, away }) => (away ? [] : stay)),
  );
}

/** Whoever the demonstration had left there has gone home since, at the usual hour. Others are left as they are. */
function sendHome(db: Db) {
  const isKnown = db.raw.prepare("SELECT 1 FROM pragma_table_info('_demo_there') WHERE name = 'fin'").get();
  if (!isKnown) db.raw.exec(`DROP TABLE IF EXISTS _demo_there; ${createThere}; ${findThere}`);
  for (const { punch, fin } of db.prepare('SELECT punch, fin FROM _demo_there').all()) {
    const arrivee = db.one('presence_debuts', { id: Number(punch) });
    if (!arrivee) continue;
    const { personne_id, bc_id, installation_id, service_id, date, debut } = arrivee;
    // Somebody may have recorded the departure, or corrected the day.
    if (!db.one('presence_histo', { personne_id, service_id, start_time: debut, end_time: null })) continue;
    db.save('presence_fins', { personne_id, bc_id, installation_id, service_id, date, fin: String(fin) });
  }
  db.raw.exec('DELETE FROM _demo_there');
}

/** Whom the demonstration has left there today, by the arrival, and until when she usually stays. */
const createThere = 'CREATE TABLE IF NOT EXISTS _demo_there (punch INTEGER PRIMARY KEY, fin TEXT)';

/** Earlier versions didn't note them, or in another form: rules mark the records of all other arrivals. */
const findThere = `INSERT INTO _demo_there SELECT d.id, substr(d.debut, 1, 11) || iif(substr(d.debut, 12) < '17', '17:00:00', '23:59:00')
  FROM presence_debuts d JOIN presence_histo h ON h.personne_id = d.personne_id AND h.start_time = d.debut AND h.service_id IS d.service_id
  WHERE h.end_time IS NULL AND h.statut = ${statutPresence.sejour} AND h.id NOT IN (SELECT record FROM _stay)`;

/** The planned days on which children stay away, which families have announced. */
function plannedAbsences(d: Demo, first: string) {
  const rows = d
    .all('horaire', sql`type = 0 AND start_time >= ${first} AND start_time < ${day(1)}`)
    .filter(({ horairecode_id }) => isAbsence(horairecode_id));
  const keyOf = (personne_id: string | null, date: string) => `${personne_id} ${day(0, date)}`;
  const byDay = new Map(rows.map((row) => [keyOf(row.personne_id, row.start_time!), row]));
  return ({ personne }: Stay, date: string) => byDay.get(keyOf(personne.id, date));
}

/** Who is expected on a date, by the agreements: neither who has left nor twice who has changed groups. */
function childrenOf(d: Demo, first: string): (date: string) => Stay[] {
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
  const jours = Map.groupBy(joursEntente(d, first, day()), ({ date }) => date);
  return (date) =>
    (jours.get(date) ?? [])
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

/** Who works on a date, by the schedule. */
function employeesOf(d: Demo, db: Db, first: string): (date: string) => Stay[] {
  const working = new Set(d.all('horairecode', { type: typeCode.travail }).map(({ id }) => id));
  const personnes = new Map(
    d.all('personne', { personne_type_id: typePersonne.employe }).map((one) => [one.id, one]),
  );
  const quarts = quartsOf(db, first, day()).filter(({ horairecode_id }) => working.has(horairecode_id));
  const byDay = Map.groupBy(quarts, ({ start_time }) => day(0, start_time!));
  return (date) =>
    (byDay.get(date) ?? []).map((quart) => ({
      personne: personnes.get(quart.personne_id)!,
      arrival: minuteOf(quart.debut!) - Math.floor(d.random() * 8),
      departure: minuteOf(quart.fin!) + Math.floor(d.random() * 8),
    }));
}

const minuteOf = (time: string) => Number(time.slice(11, 13)) * 60 + Number(time.slice(14, 16));
const around = ({ random }: Demo, minute: number) => minute + Math.floor(random() * 21) - 10;

/**
 * Whoever should have come by now has come, and has left at her hour. Some are still awaited, the first child of all
 * among them, and in the evening some departures are still to be recorded.
 */
function fillToday(d: Demo, record: Recorder, expected: Stay[]) {
  const minute = new Date().getHours() * 60 + new Date().getMinutes();
  const first = expected[0]?.personne.id;
  for (const stay of expected) {
    const chance = d.random();
    if (stay.personne.id === first) continue;
    if (chance < 0.08) record.absence(day(), stay);
    else if (chance >= 0.2 && stay.arrival < minute) {
      if (stay.departure < minute && chance >= 0.35) record.stay(day(), stay);
      else record.there(stay);
    }
  }
}

const atMinute = (date: string, minute: number) => at(date, clock(minute));

type Recorder = ReturnType<typeof recorderOf>;

function recorderOf(d: Demo, db: Db) {
  const bc_id = clients[d.client].id;
  const firstPunches = day(-7 * weeksOfPunches);
  const exportedBefore = day(-14);
  db.raw.exec(createThere);
  const placeOf = ({ personne, service_id = null }: Stay) => {
    const { id: personne_id, installation_id, mf_id } = personne;
    return { personne_id, bc_id, installation_id, mf_id, service_id };
  };
  const write = (date: string, stay: Stay, fin: string | null) => {
    const debut = atMinute(date, stay.arrival);
    const { mf_id, ...shared } = placeOf(stay);
    d.add('presence_histo', {
      ...shared,
      mf_id,
      start_time: debut,
      end_time: fin,
      statut: statutPresence.sejour,
      horairecode_id: stay.isRemplacement ? codeJour.remplacement : codeJour.presence,
      date_load: fin ?? debut,
      imported: date < exportedBefore ? 2 : 0,
    });
    if (date < firstPunches) return null;
    const { puce_id } = stay.personne;
    if (fin) d.add('presence_fins', { ...shared, date, fin, puce_id });
    return d.add('presence_debuts', { ...shared, date, debut, puce_id }).id;
  };
  return {
    stay: (date: string, stay: Stay): void => void write(date, stay, atMinute(date, stay.departure)),

    /** Still there today. */
    there(stay: Stay): void {
      const punch = write(day(), stay, null);
      db.prepare('INSERT INTO _demo_there VALUES (?, ?)').run(punch, atMinute(day(), stay.departure));
    },

    /** Only the office asks why somebody stays away, and only of children. */
    absence(date: string, stay: Stay, planned?: Row<'horaire'>): void {
      if (stay.personne.personne_type_id !== typePersonne.enfant) return;
      const { absence, maladie, vacances } = codeJour;
      d.add('presence_histo', {
        ...placeOf(stay),
        start_time: date,
        statut: statutPresence.codeJour,
        horairecode_id: planned?.horairecode_id ?? d.pick([absence, maladie, maladie, vacances]),
        horaire_id: planned?.id ?? null,
        date_load: now(),
        imported: date < exportedBefore ? 2 : 0,
      });
    },
  };
}
