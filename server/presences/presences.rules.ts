import { droit, statutPresence, typePersonne } from '#domain/entities/codes';
import { prenomNom } from '#domain/rules/noms';
import { expectedOn } from '../ententes/ententes.ts';
import { check, day, now, ordered, rules, sql, type Asked, type Saved } from '../rules.ts';
import { holds } from '../session.ts';
import type { Sql } from '../sql.ts';
import { localTime } from '../time.ts';

/** Attendance: what a query gives when it names no period, and who corrected which hour. */
export default rules((on) => {
  on.asked('presence_histo', ({ parameters }) => {
    const { start, end, personneTypeId } = check(parameters, {
      start: 'date?',
      end: 'date?',
      personneTypeId: 'integer?',
    });
    const persons = personneTypeId
      ? sql` AND personne_id IN (SELECT id FROM personne WHERE personne_type_id = ${personneTypeId})`
      : sql``;
    return sql`${between(sql`start_time`, start, end)}${persons}`;
  });
  on.asked('presence_lieu', period(sql`date`));
  on.asked('presence_depart_personne', period(sql`pickup_time`));
  on.asked('presence_debuts', () => between(sql`date`));
  on.asked('presence_fins', () => between(sql`date`));
  // People look back some weeks to see who corrected what.
  on.asked('presence_modif', () => between(sql`date_modif`, day(-90), day()));
  on.asked('covid_questionnaire', () => between(sql`date`));
  on.asked('presence_arrivee_depart_notification', () => between(sql`date_read`));
  on.asked('presence_arrivee_depart', ({ parameters }) => {
    const { installationId } = check(parameters, { installationId: 'integer?' });
    const ofDay = between(sql`date`);
    if (installationId === null) return ofDay;
    return sql`${ofDay} AND personne_id IN (SELECT id FROM personne WHERE installation_id = ${installationId})`;
  });

  // Lists of the day go by group: a child whose agreement names none is expected in its own.
  on.asked('C_current_contrat_service', ({ db }) =>
    expectedOn(db, new Date()).map(({ contrat, semaine }) => ({
      id: semaine.id,
      personne_id: contrat.personne_id,
      mf_id: semaine.mf_id ?? contrat.mf_id ?? db.one('personne', { id: contrat.personne_id })?.mf_id ?? null,
      service_id: semaine.service_id,
    })),
  );
  on.asked('C_current_contrat_detail_service', ({ db }) =>
    expectedOn(db, new Date()).map(({ contrat, semaine, code }) => ({
      id: semaine.id,
      personne_id: contrat.personne_id,
      mf_id: semaine.mf_id ?? contrat.mf_id,
      service_id: semaine.service_id,
      type_presence: code === 'R' ? 1 : 0,
    })),
  );
  on.view(
    'C_current_presence_histo_detail',
    `SELECT id, start_time AS heure FROM presence_histo WHERE substr(start_time, 1, 10) = date('now', 'localtime')`,
  );
  on.view(
    'C_employe_installation',
    'SELECT rowid AS id, personne_id, installation_id FROM educatrice_installation',
  );

  on.saved(
    'presence_histo',
    ordered('start_time', 'end_time', "L'heure d'arrivée doit être plus petite que l'heure de départ."),
  );
  on.saved('presence_debuts', (saved) => staysOnItsDay(saved, saved.row.debut, saved.old?.debut));
  on.saved('presence_fins', (saved) => staysOnItsDay(saved, saved.row.fin, saved.old?.fin));

  on.saved('presence_fins', followsArrival);
  on.saved('presence_fins', correctPickup);

  on.saved('presence_debuts', (saved) => logCorrection(saved, saved.row.debut, saved.old?.debut, 1));
  on.saved('presence_fins', (saved) => logCorrection(saved, saved.row.fin, saved.old?.fin, 3));

  on.saved('presence_debuts', (saved) => {
    const { id, debut } = saved.row;
    if (isAhead(saved, debut)) saved.db.save('presence_debuts', { id, debut: now() });
    else if (isOwnAndLate(saved, debut)) trace(saved, debut, 1);
  });
  on.saved('presence_fins', (saved) => {
    const { id, fin } = saved.row;
    if (isAhead(saved, fin)) saved.db.save('presence_fins', { id, fin: now() });
    else if (isOwnAndLate(saved, fin)) trace(saved, fin, 3);
  });
});

/** Minutes by which the clocks of devices may be wrong. */
const clockError = 30;
type Punched = Saved<'presence_debuts'> | Saved<'presence_fins'>;

/** The records of a day are found by their hours: an hour of another day would be counted again with each punch. */
function staysOnItsDay(
  { row: { date }, state, user, refuse }: Punched,
  heure: string | null,
  before: string | null | undefined,
): void {
  if (!user || state === 'Deleted' || !date || !heure || heure === before) return;
  if (day(0, heure) !== day(0, date)) refuse("Cette heure n'est pas de la journée choisie.");
}

/** Recorded right behind an arrival that was refused, a departure would close whatever stay somebody enters later. */
function followsArrival({ db, row, state, user, refuse }: Saved<'presence_fins'>): void {
  const { personne_id, date } = row;
  if (!user || state !== 'Added' || !personne_id || !date) return;
  if (db.one('presence_debuts', { personne_id, date })) return;
  const [stay] = db.all(
    'presence_histo',
    sql`personne_id = ${personne_id} AND statut = ${statutPresence.sejour}
      AND start_time >= ${day(0, date)} AND start_time < ${day(1, date)}`,
  );
  if (!stay) refuse("L'arrivée n'est pas enregistrée : ce départ ne peut pas l'être non plus.");
}

/** Who has fetched a pupil is told of one departure: nobody has once it is taken back. Both are recorded by one tap. */
function correctPickup({ db, row, old, state }: Saved<'presence_fins'>): void {
  if (!old?.fin) return;
  const { personne_id, service_id, fin, geste } = old;
  const near = (seconds: number) => localTime(new Date(new Date(fin).getTime() + seconds * 1000));
  const noted = db.all(
    'presence_depart_personne',
    geste
      ? sql`personne_id = ${personne_id} AND geste = ${geste}`
      : sql`personne_id = ${personne_id} AND service_id IS ${service_id}
          AND pickup_time > ${near(-10)} AND pickup_time < ${near(10)}`,
  );
  for (const { id } of noted) {
    if (state === 'Deleted') db.remove('presence_depart_personne', { id });
    else if (row.fin !== fin) db.save('presence_depart_personne', { id, pickup_time: row.fin });
  }
}

/** Whoever may not correct hours records those of the moment. */
function isNew({ db, row, state, user }: Punched): boolean {
  if (state !== 'Added' || !user) return false;
  const isChild = db.one('personne', { id: row.personne_id })?.personne_type_id === typePersonne.enfant;
  return !holds(user, [isChild ? droit.heuresEnfants : droit.heuresEmployes]);
}

/**
 * Nobody has left already who leaves tonight: the hour is that of the tap. Once clocks have gone back, one that they showed
 * before is not to come.
 */
const isAhead = (saved: Punched, heure: string | null): boolean =>
  isNew(saved) && !!heure && new Date(heure).getTime() > Date.now() + clockError * 60_000;

/** Devices without a connection tell late. As nobody can know it from an invented hour, her own leave a trace. */
const isOwnAndLate = (saved: Punched, heure: string | null): boolean =>
  isNew(saved) &&
  saved.row.personne_id === saved.user?.personneId &&
  (heure ?? '') < localTime(new Date(Date.now() - clockError * 60_000));

/** Both ends are included, whatever their time of day; without them it is today. */
function between(field: Sql, start: string | null = null, end: string | null = start): Sql {
  return sql`${field} >= ${day(0, start ?? day())} AND ${field} < ${day(1, end ?? day())}`;
}

const period =
  (field: Sql) =>
  ({ parameters }: Asked): Sql => {
    const { startDate, endDate } = check(parameters, { startDate: 'date?', endDate: 'date?' });
    return between(field, startDate, endDate);
  };

/** A corrected hour leaves a trace, and so does one that is taken back, whose kind follows that of the correction. */
function logCorrection(
  saved: Punched,
  heure: string | null,
  before: string | null | undefined,
  kind: number,
) {
  const deleted = saved.state === 'Deleted';
  if (before && (heure !== before || deleted)) trace(saved, heure, deleted ? kind + 1 : kind);
}

function trace({ db, row, user }: Punched, heure: string | null, presence_modif_type_id: number): void {
  if (!user) return;
  db.save('presence_modif', {
    bc_id: row.bc_id,
    personne_id: row.personne_id,
    date_modif: now(),
    usager: prenomNom(db.one('personne', { id: user.personneId })) || user.email,
    heure,
    presence_modif_type_id,
  });
}
