import { droit, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { nomPrenom } from '#domain/rules/noms';
import { fold, matches } from '#kit/text/fold';
import { api, check, now, refuse, sql, type Call } from '../api.ts';
import { detach, filesOf } from '../files/attachedFiles.ts';
import type { Db } from '../db.ts';
import { rappelStatut } from './echeances.ts';
import { allow, eventFor, forEmployes, forEnfants, kindOf } from './droitsEvenements.ts';
import { keepWords } from '../entity-service/former.ts';
import { plainText } from '../html.ts';

const enCours = 11;

const search = {
  installationId: 'integer',
  statut: 'integer',
  eventId: 'integer',
  searchEvent: 'text?',
  year: 'integer',
  personType: 'integer',
} as const;

/** Events of employees and children, and their follow-ups. */
export default api((all) => {
  const app = all.for(droit.evenementsEnfants, droit.evenementsEmployes);

  app.post('/api/event/getEvents', (call) => {
    const { personId, all } = check(call.body, { personId: 'text', all: 'boolean' });
    const events = found(call).filter(({ personne_id }) => all || personne_id === personId);
    const names = namesOf(call.db, events);
    return {
      data: events.map((event) => ({
        ...rowOf(call.db, event),
        personneNom: names.get(event.personne_id),
      })),
    };
  });

  app.post('/api/event/advSearch', (call) => {
    const { searchPerson } = check(call.body, { searchPerson: 'text?' });
    return [...namesOf(call.db, found(call))]
      .map(([id, name]) => ({ id, name }))
      .filter(({ name }) => matches(name, searchPerson ?? ''))
      .sort((a, b) => fold(a.name).localeCompare(fold(b.name)));
  });

  app.get('/api/event/getAllEventsFromPerson', ({ db, user, query }) => {
    const { personId } = check(query, { personId: 'text' });
    allow(user, kindOf(db, personId));
    return { data: db.all('evenement', { personne_id: personId }).map((event) => rowOf(db, event)) };
  });

  app.get('/api/event/getEvent', ({ db, user, query }) => {
    const { id } = check(query, { id: 'integer' });
    if (id) return detailsOf(db, eventFor(db, user, id));
    return detailsOf(db, { id: 0, statut: enCours, communication: 0, visibilite: 0, date: now(), duree: 0 });
  });

  app.post('/api/event/saveEvent', ({ db, user, body }) => {
    const event = check(body, {
      id: 'integer',
      personneId: 'text',
      installationId: 'integer',
      suiviId: 'integer',
      status: 'integer?',
      communicationType: 'integer?',
      visibility: 'integer?',
      date: 'date',
      rappelDate: 'date?',
      title: 'text?',
      description: 'text?',
      timer: 'integer?',
    });
    if (event.id) {
      const { titre, description } = eventFor(db, user, event.id);
      keepWords(body, { title: titre, description });
    }
    allow(user, kindOf(db, event.personneId));
    const saved = db.save('evenement', {
      id: event.id || null,
      personne_id: event.personneId,
      installation_id: event.installationId,
      evenement_type_id: event.suiviId,
      statut: event.status,
      communication: event.communicationType,
      visibilite: event.visibility,
      date: event.date,
      echeance: event.rappelDate,
      titre: event.title,
      description: event.description,
      duree: event.timer,
    });
    return detailsOf(db, saved);
  });

  // What is gone already counts as deleted: the question may come twice.
  app.get('/api/event/deleteEvent', ({ db, user, query }) => {
    const { id } = check(query, { id: 'integer' });
    if (!db.one('evenement', { id })) return true;
    eventFor(db, user, id);
    for (const file of filesOf(db, 'event', id)) detach(db, 'event', file.id);
    db.remove('evenement_suivi', { evenement_id: id });
    db.remove('evenement', { id });
    return true;
  });

  app.post('/api/event/saveFollowup', ({ db, user, body }) => {
    const { id, parentId, communicationType, title, ...rest } = check(body, {
      id: 'integer',
      parentId: 'integer',
      date: 'date',
      communicationType: 'integer?',
      title: 'text?',
      status: 'integer?',
    });
    eventFor(db, user, parentId);
    const known = id ? db.one('evenement_suivi', { id }) : undefined;
    if (known && known.evenement_id !== parentId) return refuse('Ce suivi appartient à un autre événement.');
    if (known) keepWords(body, { title: known.titre });
    return suiviOf(
      db.save('evenement_suivi', {
        id: id || null,
        evenement_id: parentId,
        communication: communicationType,
        titre: title,
        date: rest.date,
        statut: rest.status,
      }),
    );
  });

  app.get('/api/event/deleteFollowup', ({ db, user, query }) => {
    const { id } = check(query, { id: 'integer' });
    const suivi = db.one('evenement_suivi', { id });
    if (suivi) eventFor(db, user, suivi.evenement_id!);
    db.remove('evenement_suivi', { id });
    return true;
  });
});

/** The events of a search; its year begins in April. */
function found({ db, user, body }: Call): Row<'evenement'>[] {
  const { installationId, statut, eventId, searchEvent, year, personType } = check(body, search);
  allow(user, personType === typePersonne.enfant ? forEnfants : forEmployes);
  const everywhere = installationId === -1;
  return db
    .all(
      'evenement',
      sql`statut = ${statut} AND evenement_type_id = ${eventId}
        AND (${Number(everywhere)} OR installation_id = ${installationId})
        AND date >= ${`${year}-04-01T00:00:00`} AND date < ${`${year + 1}-04-01T00:00:00`}
        AND personne_id IN (SELECT id FROM personne WHERE personne_type_id = ${personType})`,
    )
    .filter(({ titre, description }) =>
      matches(`${titre ?? ''} ${plainText(description ?? '')}`, searchEvent ?? ''),
    );
}

function namesOf(db: Db, events: readonly Row<'evenement'>[]): Map<string | null, string> {
  const ids = [...new Set(events.map(({ personne_id }) => personne_id))];
  return new Map(db.all('personne', { id: ids }).map((personne) => [personne.id, nomPrenom(personne)]));
}

/** What lists show of an event. */
function rowOf(db: Db, event: Partial<Row<'evenement'>>) {
  const type = event.evenement_type_id && db.one('evenement_type', { id: event.evenement_type_id });
  const delai = { frequence: null, unite: null, ...(type && delaiOf(type)) };
  return {
    id: event.id,
    installationId: event.installation_id ?? null,
    suiviId: event.evenement_type_id ?? null,
    status: event.statut,
    date: event.date,
    rappelDate: event.echeance ?? null,
    rappelStatus: event.statut === enCours ? rappelStatut(event.echeance ?? null, delai) : 0,
    title: event.titre ?? '',
  };
}
const delaiOf = ({ frequence_rappel, unite_rappel }: Row<'evenement_type'>) => ({
  frequence: frequence_rappel,
  unite: unite_rappel,
});

function detailsOf(db: Db, event: Partial<Row<'evenement'>>) {
  const { id } = event;
  return {
    ...rowOf(db, event),
    personneId: event.personne_id ?? null,
    // Lists of persons to choose from don't have her any more once she has left.
    personneNom: nomPrenom(event.personne_id ? db.one('personne', { id: event.personne_id }) : null),
    communicationType: event.communication,
    visibility: event.visibilite,
    description: event.description ?? '',
    timer: event.duree,
    files: id ? filesOf(db, 'event', id) : [],
    followUps: id ? db.all('evenement_suivi', { evenement_id: id }).map(suiviOf) : [],
  };
}

const suiviOf = ({ id, evenement_id, date, communication, titre, statut }: Row<'evenement_suivi'>) => ({
  id,
  parentId: evenement_id,
  date,
  communicationType: communication,
  title: titre,
  status: statut,
});
