import type { Row } from '../../domain/entities/index.ts';
import { api, check, notFound, refuse, sql } from '../api.ts';
import type { Db } from '../db.ts';
import { mayMeet } from '../entity-service/sight.ts';
import { administratorsOnly, staffOnly } from '../session.ts';

const attendance = 1;
const access = 2;

/** Badges: those that nobody has yet, whose the others are, and which doors they open. */
export default api((app) => {
  app.get('/api/presence/haspuces', ({ db, user }) => {
    staffOnly(user);
    return !!db.one('puce', sql`ifnull(type_puce, ${attendance}) = ${attendance}`);
  });

  app.get('/api/puce/puce', ({ db, user, query }) => {
    staffOnly(user);
    const { typePuce } = check(query, { typePuce: 'integer' });
    return db
      .all(
        'puce',
        sql`ifnull(type_puce, ${attendance}) = ${typePuce}
          AND id NOT IN (SELECT puce_id FROM personne WHERE puce_id IS NOT NULL)
          AND id NOT IN (SELECT puce_id FROM educatrice_puce WHERE puce_id IS NOT NULL) ORDER BY code`,
      )
      .map(written);
  });

  app.everyone.get('/api/puce/getPuceEnfant', ({ db, user, query }) => {
    const { personne_id } = check(query, { personne_id: 'text' });
    if (!mayMeet(db, user, personne_id)) notFound('Personne inconnue.');
    const puce_id = db.one('personne', { id: personne_id })?.puce_id;
    return puce_id ? db.all('puce', { id: puce_id }).map(written) : [];
  });
  app.get('/api/puce/setPuceEnfant', ({ db, user, query }) => {
    staffOnly(user);
    const { personne_id, puce_id } = check(query, { personne_id: 'text', puce_id: 'integer' });
    give(db, personne_id, puce_id, attendance);
    return true;
  });
  app.get('/api/puce/removePuceEnfant', ({ db, user, query }) => {
    staffOnly(user);
    db.save('personne', { id: check(query, { personne_id: 'text' }).personne_id, puce_id: null });
    return true;
  });

  app.get('/api/puce/puceParentDefaut', ({ db, user }) => {
    staffOnly(user);
    return db.all('horaire_installation', { defaut_parent: true }).map(({ id }) => ({
      HoraireInstallationId: id,
    }));
  });
  app.get('/api/puce/setPuceParent', ({ db, user, query }) => {
    administratorsOnly(user);
    const { personneId, puceId, horaireInstallationId } = check(query, {
      personneId: 'text',
      puceId: 'integer',
      horaireInstallationId: 'integer',
    });
    give(db, personneId, puceId, access);
    const carried = { horaire_installation_id: horaireInstallationId, puce_id: puceId };
    if (!db.one('horaire_installation', { id: horaireInstallationId })) notFound("Ce modèle n'existe plus.");
    if (!db.one('horaire_installation_puce', carried)) db.save('horaire_installation_puce', carried);
    return true;
  });
  /** The new badge opens what the old one did. */
  app.get('/api/puce/echangePuce', ({ db, user, query }) => {
    administratorsOnly(user);
    const { oldPuceId, newPuceId, personneId } = check(query, {
      oldPuceId: 'integer',
      newPuceId: 'integer',
      personneId: 'text',
    });
    give(db, personneId, newPuceId, access);
    for (const { id } of db.all('horaire_installation_puce', { puce_id: oldPuceId }))
      db.save('horaire_installation_puce', { id, puce_id: newPuceId });
    return true;
  });
  app.get('/api/puce/removePuceParent', ({ db, user, query }) => {
    administratorsOnly(user);
    const { id, puce_id } =
      db.one('personne', { id: check(query, { personneId: 'text' }).personneId }) ??
      notFound('Personne inconnue.');
    if (puce_id) db.remove('horaire_installation_puce', { puce_id });
    db.save('personne', { id, puce_id: null });
    return true;
  });

  app.get('/api/puce/getListeModeleAccesActif', ({ db, user, query }) => {
    staffOnly(user);
    const { puceId: puce_id } = check(query, { puceId: 'integer' });
    return modelesOf(db, puce_id).map(({ jours, ...modele }) => ({
      ...modele,
      ...Object.fromEntries(Object.entries(jours).map(([jour, open]) => [`Is${jour}`, open])),
    }));
  });
  app.get('/api/puce/puceModeles', ({ db, user }) => {
    staffOnly(user);
    return modelesOf(db).map(({ jours, ...modele }) => ({ ...modele, ...jours }));
  });
  app.get('/api/puce/removeModelePuce', ({ db, user, query }) => {
    administratorsOnly(user);
    const { puceId: puce_id, modeleId: horaire_installation_id } = check(query, {
      puceId: 'integer',
      modeleId: 'integer',
    });
    db.remove('horaire_installation_puce', { puce_id, horaire_installation_id });
    return true;
  });

  /** Which doors the badges of some contacts open; those without a badge are left out. */
  app.everyone.get('/api/puce/getContactPuceResume', ({ db, user, query }) => {
    const { contactsId } = check(query, { contactsId: ['text'] });
    return db
      .all('personne', { id: contactsId })
      .filter(({ id, puce_id }) => puce_id && mayMeet(db, user, id!))
      .map(({ id, puce_id }) => ({
        PersonneId: id,
        PuceContact: modelesOf(db, puce_id).map(({ NomInstallation, NomPorte }) => ({
          NomInstallation,
          NomPorte,
        })),
      }));
  });
});

const written = ({ id, code, date_inventaire }: Row<'puce'>) => ({ id, name: code, date: date_inventaire });

/** One badge is one person's. */
function give(db: Db, personneId: string, id: number, kind: number): void {
  const puce = db.one('puce', { id }) ?? notFound("Cette puce n'existe plus.");
  if ((puce.type_puce ?? attendance) !== kind) refuse("Cette puce n'est pas du bon type.");
  const others = db.all('personne', { puce_id: id }).filter((personne) => personne.id !== personneId);
  if (others.length || db.one('educatrice_puce', { puce_id: id })) refuse('Cette puce est déjà associée.');
  if (!db.one('personne', { id: personneId })) notFound('Personne inconnue.');
  db.save('personne', { id: personneId, puce_id: id });
}

/** The access models that a badge carries, or all of them. */
function modelesOf(db: Db, puceId?: number | null) {
  const carried =
    puceId === undefined
      ? sql`TRUE`
      : sql`id IN (SELECT horaire_installation_id FROM horaire_installation_puce WHERE puce_id = ${puceId})`;
  return db.all('horaire_installation', carried).map((modele) => {
    const porte = db.one('tableau', { id: modele.tableau_id });
    return {
      HoraireInstallationId: modele.id,
      NomInstallation: db.one('installation', { id: porte?.installation_id ?? null })?.nom ?? null,
      NomPorte: porte?.description ?? null,
      Description: modele.description,
      Debut: modele.debut,
      Fin: modele.fin,
      jours: {
        Lundi: modele.lundi,
        Mardi: modele.mardi,
        Mercredi: modele.mercredi,
        Jeudi: modele.jeudi,
        Vendredi: modele.vendredi,
        Samedi: modele.samedi,
        Dimanche: modele.dimanche,
      },
    };
  });
}
