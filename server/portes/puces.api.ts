import { etat, typePersonne } from '#domain/entities/codes';
import { api, check, notFound, refuse, sql, droit } from '../api.ts';
import { recognition } from '../entity-service/sight.ts';
import { access, attendance, give, modelesOf, withDays, written } from './puces.ts';
import type { Db } from '../db.ts';
import { administratorsOnly, isAdministrator, isParent, isStaff, type Session } from '../session.ts';

/** Badges: those that nobody has yet, whose the others are, and which doors they open. */
export default api((app) => {
  const administration = app.for(droit.administration);
  const families = app.forFamilies(droit.enfants);

  app.for(droit.feuillesTemps, droit.bureau).get('/api/presence/haspuces', ({ db }) => {
    return !!db.one('puce', sql`ifnull(type_puce, ${attendance}) = ${attendance}`);
  });

  app.for(droit.enfants).get('/api/puce/puce', ({ db, query, user }) => {
    const { typePuce } = check(query, { typePuce: 'integer' });
    if (typePuce !== attendance) administratorsOnly(user);
    return db
      .all(
        'puce',
        sql`ifnull(type_puce, ${attendance}) = ${typePuce}
          AND id NOT IN (SELECT puce_id FROM personne WHERE puce_id IS NOT NULL AND statut IS NOT ${etat.archive})
          AND id NOT IN (SELECT held.puce_id FROM educatrice_puce held JOIN personne p ON p.id = held.personne_id
            WHERE held.puce_id IS NOT NULL AND p.statut IS NOT ${etat.archive}) ORDER BY code`,
      )
      .map(written);
  });

  families.get('/api/puce/getPuceEnfant', ({ db, user, query }) => {
    const { personne_id } = check(query, { personne_id: 'text' });
    if (!recognition(db, user)(personne_id)) notFound('Personne inconnue.');
    const { personne_type_id, puce_id } = db.one('personne', { id: personne_id }) ?? {};
    // With its number, anybody can make a second one, which opens the doors as the first does.
    const isHidden = !isAdministrator(user) && (isParent(user) || personne_type_id !== typePersonne.enfant);
    const puces = puce_id ? db.all('puce', { id: puce_id }).map(written) : [];
    return isHidden ? puces.map((puce) => ({ ...puce, name: null })) : puces;
  });
  app.for(droit.enfants).get('/api/puce/setPuceEnfant', ({ db, user, query }) => {
    const { personne_id, puce_id } = check(query, { personne_id: 'text', puce_id: 'integer' });
    childrenOnly(db, user, personne_id);
    give(db, personne_id, puce_id, attendance);
    return true;
  });
  app.for(droit.enfants).get('/api/puce/removePuceEnfant', ({ db, user, query }) => {
    const { personne_id: id } = check(query, { personne_id: 'text' });
    childrenOnly(db, user, id);
    db.save('personne', { id, puce_id: null });
    return true;
  });

  administration.get('/api/puce/puceParentDefaut', ({ db }) => {
    return db.all('horaire_installation', { defaut_parent: true }).map(({ id }) => ({
      HoraireInstallationId: id,
    }));
  });
  administration.get('/api/puce/setPuceParent', ({ db, query }) => {
    const { personneId, puceId, horaireInstallationId } = check(query, {
      personneId: 'text',
      puceId: 'integer',
      horaireInstallationId: 'integer',
    });
    const own = db.one('personne', { id: personneId })?.puce_id;
    // The one that it replaced would go on opening doors, in nobody's name.
    if (own && own !== puceId && db.one('puce', { id: own, type_puce: access })) {
      refuse("Cette personne a déjà une puce d'accès. Actualisez la page pour la voir.");
    }
    give(db, personneId, puceId, access);
    const carried = { horaire_installation_id: horaireInstallationId, puce_id: puceId };
    if (!db.one('horaire_installation', { id: horaireInstallationId })) notFound("Ce modèle n'existe plus.");
    if (!db.one('horaire_installation_puce', carried)) db.save('horaire_installation_puce', carried);
    return true;
  });
  /** The new badge opens what the old one did. */
  administration.get('/api/puce/echangePuce', ({ db, query }) => {
    const { oldPuceId, newPuceId, personneId } = check(query, {
      oldPuceId: 'integer',
      newPuceId: 'integer',
      personneId: 'text',
    });
    const own = db.one('personne', { id: personneId })?.puce_id;
    if (own === newPuceId) return true; // the question came twice
    if (own !== oldPuceId) refuse("Cette puce n'est plus celle de cette personne.");
    give(db, personneId, newPuceId, access);
    for (const { id } of db.all('horaire_installation_puce', { puce_id: oldPuceId }))
      db.save('horaire_installation_puce', { id, puce_id: newPuceId });
    return true;
  });
  administration.get('/api/puce/removePuceParent', ({ db, query }) => {
    const { id, puce_id } =
      db.one('personne', { id: check(query, { personneId: 'text' }).personneId }) ??
      notFound('Personne inconnue.');
    if (puce_id) db.remove('horaire_installation_puce', { puce_id });
    db.save('personne', { id, puce_id: null });
    return true;
  });

  /** Parents learn it of the badges of their family and its contacts. */
  app
    .forFamilies(droit.enfants, droit.employes)
    .get('/api/puce/getListeModeleAccesActif', ({ db, user, query }) => {
      const { puceId: puce_id } = check(query, { puceId: 'integer' });
      const holders = db.all('personne', { puce_id }).map(({ id }) => id!);
      if (!isStaff(user) && !holders.some(recognition(db, user))) notFound('Puce inconnue.');
      return modelesOf(db, puce_id).map(withDays);
    });
  administration.get('/api/puce/puceModeles', ({ db }) => {
    return modelesOf(db).map(({ jours, ...modele }) => ({ ...modele, ...jours }));
  });
  administration.get('/api/puce/removeModelePuce', ({ db, query }) => {
    const { puceId: puce_id, modeleId: horaire_installation_id } = check(query, {
      puceId: 'integer',
      modeleId: 'integer',
    });
    db.remove('horaire_installation_puce', { puce_id, horaire_installation_id });
    return true;
  });

  /** Which doors the badges of some contacts open; those without a badge are left out. */
  families.get('/api/puce/getContactPuceResume', ({ db, user, query }) => {
    const { contactsId } = check(query, { contactsId: ['text'] });
    return db
      .all('personne', { id: contactsId.filter(recognition(db, user)) })
      .filter(({ puce_id }) => puce_id)
      .map(({ id, puce_id }) => ({
        PersonneId: id,
        PuceContact: modelesOf(db, puce_id).map(({ NomInstallation, NomPorte }) => ({
          NomInstallation,
          NomPorte,
        })),
      }));
  });
});

/** Other people's badges open doors: administrators give them. */
function childrenOnly(db: Db, user: Session, id: string): void {
  if (db.one('personne', { id })?.personne_type_id !== typePersonne.enfant) administratorsOnly(user);
}
