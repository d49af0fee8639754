import { codeJour, statutPresence, typePersonne } from '#domain/entities/codes';
import { suivreReponse } from './absencesSms.ts';
import { endAnew, endPeriodOf } from './finsPeriodes.ts';
import {
  adopt,
  closeCorrected,
  nameElsewhere,
  nameUnrecorded,
  recode,
  release,
  deriveBothDays,
  applyCode,
} from './journees.ts';
import {
  followPlan,
  joinPlanned,
  noterRemplacement,
  reprendreAbsence,
  reprendreConfirmations,
  reprendreRemplacement,
} from './joursPlanifies.ts';
import { day, rules } from '../rules.ts';
import { isParent } from '../session.ts';

/** What a day holds follows from its punches and day codes by one rule, in whatever order they came in. */
export default rules((on) => {
  on.saved('presence_debuts', ({ db, row, old, state, user }) => {
    if (old) adopt(db, old);
    deriveBothDays(db, row, old);
    if (state === 'Added') {
      if (user) {
        nameUnrecorded(db, row);
        nameElsewhere(db, row);
      }
      endPeriodOf(db, row);
      noterRemplacement(db, row);
    }
    // A card that was tapped by mistake: what is planned for the day holds again.
    if (state === 'Deleted') {
      reprendreRemplacement(db, row);
      reprendreAbsence(db, row);
      const { personne_id, service_id, date } = row;
      for (const horaire of db.all('horaire', { personne_id, service_id, start_time: date }))
        followPlan(db, horaire);
    }
  });
  // A child who changes places during the day is away at the new one.
  on.saved('personne', ({ db, row, old }) => {
    const { id: personne_id, personne_type_id, installation_id, mf_id } = row;
    if (personne_type_id !== typePersonne.enfant || !old || old.installation_id === installation_id) return;
    const there = { personne_id, installation_id: old.installation_id, statut: statutPresence.codeJour };
    for (const { id } of db.all('presence_histo', { ...there, start_time: day() }))
      db.save('presence_histo', { id, installation_id, mf_id });
  });
  on.saved('contrat', ({ db, row, old, state }) => {
    const isMoved =
      state === 'Deleted' || row.date_debut !== old?.date_debut || row.date_fin !== old?.date_fin;
    if (old && isMoved) reprendreConfirmations(db, old);
  });
  on.saved('presence_fins', ({ db, row, old, state, user }) => {
    deriveBothDays(db, row, old);
    if (state === 'Added' && user) nameUnrecorded(db, row);
  });
  on.saved('presence_histo', ({ db, user, ...change }) => {
    const { row, state } = change;
    if (user) closeCorrected(db, change);
    if (state === 'Modified') release(db, row);
    if (row.statut === statutPresence.codeJour && state !== 'Deleted') applyCode(db, change);
  });
  on.saved('service', ({ db, row, old }) => {
    if (old && old.heure_fin !== row.heure_fin) endAnew(db, row);
  });
  on.saved('message_destinataire', ({ db, outbox, row, old }) => {
    if (row.answer && row.answer !== old?.answer) suivreReponse(db, outbox, row);
  });
  on.saved('horaire', ({ db, row, old, state, user }) => {
    // What parents write on a day is no code.
    const isNote = !!user && isParent(user) && row.horairecode_id === codeJour.presence;
    if (state !== 'Deleted' && old?.horairecode_id !== row.horairecode_id && !isNote) joinPlanned(db, row);
    // A mere word on the day brings back nothing that the office has taken back.
    const isMoved =
      !!old && (['personne_id', 'service_id', 'start_time'] as const).some((f) => row[f] !== old[f]);
    if (isMoved) followPlan(db, old, true);
    if (isMoved || state !== 'Modified' || old?.horairecode_id !== row.horairecode_id)
      followPlan(db, row, state === 'Deleted');
    for (const one of [old, row]) {
      const isPast = !!one?.start_time && one.start_time < day(1);
      if (one?.horairecode_id === codeJour.remplacement && isPast) recode(db, one);
    }
  });
});
