import { alerte, codeJour, isAbsence, statutPresence } from '#domain/entities/codes';
import { de, prenomNom } from '#domain/rules/noms';
import { api, type Call, check, day, notFound, refuse, sql, droit } from '../api.ts';
import type { Db } from '../db.ts';
import { chezQui } from '../ententes/chezQui.ts';
import { homeOf } from '../entity-service/home.ts';
import { mayMeet } from '../entity-service/sight.ts';
import { accord } from '../french.ts';
import { demanderAbsence, parentsParSms, reponseDuJour } from './absencesSms.ts';
import { deriveDay } from './journees.ts';
import { withdraw } from './joursPlanifies.ts';
import { isOn } from '../communications/alertes.ts';

const attendance = [droit.presences, droit.presencesEmployes] as const;

/** What recording attendance asks beside its rows. */
export default api((all) => {
  const app = all.forHomes(...attendance);

  /**
   * Takes back what was planned today for a person's period: the day codes go with it. A device without a connection asks
   * later, maybe on another day, and names the day that it means.
   */
  app.get('/api/horaires/deleteHoraireToday', (call) => {
    const { db, query } = call;
    const {
      personneId: personne_id,
      serviceId: service_id,
      date,
    } = check(query, { personneId: 'text', serviceId: 'integer?', date: 'date?' });
    admit(call, personne_id);
    if (date && day(0, date) !== day()) return true;
    const ofPeriod = sql`personne_id = ${personne_id} AND service_id IS ${service_id}
      AND start_time >= ${day()} AND start_time < ${day(1)}`;
    db.remove('presence_histo', sql`${ofPeriod} AND statut = ${statutPresence.codeJour}`);
    withdraw(db, db.all('horaire', ofPeriod));
    return true;
  });

  app.get('/api/horaires/fixDuplicatePresenceHistoAndHorairePersonne', (call) => {
    const { db, query } = call;
    const { personneId } = check(query, { personneId: 'text' });
    admit(call, personneId);
    deriveAgain(db, sql`personne_id = ${personneId} AND start_time >= ${day()}`);
    return true;
  });

  /** After work without a connection, which may have lasted for days. */
  app.get('/api/horaires/fixDuplicatePresenceHistoAndHoraireBC', ({ db }) => {
    deriveAgain(db, sql`start_time >= ${day(-30)}`);
    return true;
  });

  all.for(...attendance).get('/api/puce/puceinfo', ({ db, query }) => {
    const { id } = check(query, { id: 'integer' });
    const { last_board_presence } = db.one('puce', { id }) ?? notFound("Cette puce n'existe pas.");
    return { lastBoardPresence: last_board_presence };
  });

  /** Asks the parents whether the absence of their child is right. */
  all.forHomes(droit.presences).get('/api/presence/sendSMS', (call) => {
    const { db, query, outbox } = call;
    const { personneId: personne_id } = check(query, { personneId: 'text' });
    admit(call, personne_id);
    const enfant = db.one('personne', { id: personne_id }) ?? notFound("Cet enfant n'existe pas.");
    // The list may be of a moment ago, and a colleague quicker.
    const known = db
      .all(
        'presence_histo',
        sql`personne_id = ${personne_id} AND start_time >= ${day()} AND start_time < ${day(1)}`,
      )
      .find(({ horairecode_id }) => horairecode_id !== codeJour.confirme);
    const e = accord(enfant);
    if (known)
      refuse(
        known.statut === statutPresence.codeJour && isAbsence(known.horairecode_id)
          ? `L'absence ${de(prenomNom(enfant))} est déjà inscrite.`
          : `${prenomNom(enfant)} est déjà arrivé${e}.`,
      );
    const reponse = reponseDuJour(db, personne_id);
    if (reponse)
      refuse(`Les parents ${de(prenomNom(enfant))} ont déjà répondu aujourd'hui : « ${reponse} ».`);
    if (!parentsParSms(db, personne_id).length)
      refuse(
        'Aucun parent de cet enfant ne reçoit de SMS. Dans ses contacts, il faut un téléphone cellulaire et « SMS » coché.',
      );
    if (!isOn(db, alerte.confirmerAbsences))
      refuse("L'alerte d'absence doit être activée dans les paramètres afin d'utiliser l'envoi manuel.");
    demanderAbsence(db, outbox, enfant);
    return true;
  });
});

/** Whoever takes attendance; a provider for her own home alone, and for the children who are with her today. */
function admit({ db, user }: Call, personneId: string): void {
  const home = homeOf(db, user);
  const isElsewhere =
    home && !home.adults.includes(personneId) && !chezQui(db, personneId, day()).includes(home.mfId);
  if (isElsewhere || !mayMeet(db, user, personneId)) notFound('Personne inconnue.');
}

/** Derives the days again for which somebody has chosen a code. */
function deriveAgain(db: Db, where: ReturnType<typeof sql>): void {
  const codes = db.all('presence_histo', sql`${where} AND statut = ${statutPresence.codeJour}`);
  for (const { start_time, ...code } of codes) deriveDay(db, { ...code, date: start_time });
}
