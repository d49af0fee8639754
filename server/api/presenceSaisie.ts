import type { Row } from '../../domain/entities/index.ts';
import { api, check, day, notFound, refuse, sql } from '../api.ts';
import type { Db } from '../db.ts';
import { parentsOf } from '../parents.ts';
import { staffOnly } from '../session.ts';
import { sendSms } from '../sms.ts';

const absent = 2;
/** Planned days that attendance made, not the schedule. */
const fromAttendance = 1;

/** What recording attendance asks beside its rows. */
export default api((app) => {
  /** Takes back what was planned today for a person's period: the day codes go with it. */
  app.get('/api/horaires/deleteHoraireToday', ({ db, query, user }) => {
    staffOnly(user);
    const { personneId: personne_id, serviceId: service_id } = check(query, {
      personneId: 'text',
      serviceId: 'integer?',
    });
    const ofPeriod = sql`personne_id = ${personne_id} AND service_id IS ${service_id}
      AND start_time >= ${day()} AND start_time < ${day(1)}`;
    db.remove('presence_histo', sql`${ofPeriod} AND statut = ${absent}`);
    db.remove('horaire', ofPeriod);
    return true;
  });

  app.get('/api/horaires/fixDuplicatePresenceHistoAndHorairePersonne', ({ db, query, user }) => {
    staffOnly(user);
    const { personneId } = check(query, { personneId: 'text' });
    removeDuplicates(db, sql`personne_id = ${personneId} AND start_time >= ${day()}`);
    return true;
  });

  /** After work without a connection, which may have lasted for days. */
  app.get('/api/horaires/fixDuplicatePresenceHistoAndHoraireBC', ({ db, user }) => {
    staffOnly(user);
    removeDuplicates(db, sql`start_time >= ${day(-30)}`);
    return true;
  });

  app.get('/api/puce/puceinfo', ({ db, query, user }) => {
    staffOnly(user);
    const { id } = check(query, { id: 'integer' });
    const { last_board_presence } = db.one('puce', { id }) ?? notFound("Cette puce n'existe pas.");
    return { lastBoardPresence: last_board_presence };
  });

  /** Asks the parents whether the absence of their child is right. */
  app.get('/api/presence/sendSMS', ({ db, query, outbox, user }) => {
    staffOnly(user);
    const { personneId: personne_id } = check(query, { personneId: 'text' });
    const enfant = db.one('personne', { id: personne_id }) ?? notFound("Cet enfant n'existe pas.");
    const parents = parentsOf(db, [personne_id]).filter(
      ({ sms_actif, telephone3 }) => sms_actif && telephone3,
    );
    if (!parents.length) refuse('Aucun parent de cet enfant ne reçoit de SMS.');
    const text = `${enfant.prenom} n'est pas encore arrivé au service de garde. Répondez OUI si son absence est prévue.`;
    for (const parent of parents) sendSms({ db, outbox }, parent, text);
    return true;
  });
});

/** Of several day codes for one person, day and period, the last one holds. */
function removeDuplicates(db: Db, where: ReturnType<typeof sql>): void {
  const keyOf = ({ personne_id, service_id, start_time }: Row<'presence_histo'> | Row<'horaire'>) =>
    [personne_id, service_id, start_time?.slice(0, 10)].join();
  const allButLast = <R extends Row<'presence_histo'> | Row<'horaire'>>(rows: R[]) =>
    [...Map.groupBy(rows, keyOf).values()].flatMap((same) => same.slice(0, -1));
  const records = db.all('presence_histo', sql`${where} AND statut = ${absent} ORDER BY id`);
  const planned = db.all('horaire', sql`${where} AND mod = ${fromAttendance} ORDER BY id`);
  db.remove('presence_histo', { id: allButLast(records).map(({ id }) => id) });
  db.remove('horaire', { id: allButLast(planned).map(({ id }) => id) });
}
