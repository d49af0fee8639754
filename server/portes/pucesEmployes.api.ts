import { droit } from '#domain/entities/codes';
import { api, check, notFound, refuse, sql } from '../api.ts';
import type { Db } from '../db.ts';
import { ownFileOrAll } from '../personnes/employes.ts';
import { access, attendance, claim, modelesOf, withDays, written } from './puces.ts';

/** Badges of employees: several for attendance, and one that opens doors. */
export default api((app) => {
  const administration = app.for(droit.administration);

  app.for(droit.employes).get('/api/puce/getPuceEmploye', ({ db, query, user }) => {
    const { personne_id } = check(query, { personne_id: 'text' });
    ownFileOrAll(user, personne_id);
    return db
      .all(
        'puce',
        sql`id IN (SELECT puce_id FROM educatrice_puce WHERE personne_id = ${personne_id})
          OR id IN (SELECT puce_id FROM personne WHERE id = ${personne_id}) ORDER BY code`,
      )
      .map((puce) => ({
        ...written(puce),
        Type: puce.type_puce ?? attendance,
        NomInstallation: db.one('installation', { id: puce.installation_id })?.nom ?? null,
      }));
  });

  administration.get('/api/puce/setPuceEmploye', ({ db, query }) => {
    const { personne_id, puce_id } = check(query, { personne_id: 'text', puce_id: 'integer' });
    hold(db, personne_id, puce_id, attendance);
    const personne = db.one('personne', { id: personne_id });
    if (!personne?.puce_id) db.save('personne', { id: personne_id, puce_id });
  });

  administration.get('/api/puce/echangePuceEmploye', ({ db, query }) => {
    const { oldPuceId, newPuceId, personneId } = exchanged(query);
    if (isExchanged(db, personneId, oldPuceId, newPuceId)) return;
    hold(db, personneId, newPuceId, attendance);
    release(db, personneId, oldPuceId, newPuceId);
  });

  administration.get('/api/puce/removePuceEmploye', ({ db, query }) => {
    const { personne_id, puce_id } = check(query, { personne_id: 'text', puce_id: 'integer' });
    // Somebody else may have it by now, with the doors that it opens for her.
    if (!isHeldBy(db, personne_id, puce_id)) return;
    db.remove('horaire_installation_puce', { puce_id });
    release(db, personne_id, puce_id, null);
  });

  administration.get('/api/puce/puceEmployeDefaut', ({ db }) =>
    modelesOf(db, undefined, sql`defaut_employe = 1`).map(withDays),
  );

  administration.get('/api/puce/setPuceAccesEmployeDefaut', ({ db, query }) => {
    const { personneId, puceId } = check(query, { personneId: 'text', puceId: 'integer' });
    // Lists show one: a second would open doors that nobody sees.
    const others = db.all('educatrice_puce', { personne_id: personneId }).map(({ puce_id }) => puce_id);
    if (db.all('puce', { id: others, type_puce: access }).some(({ id }) => id !== puceId)) {
      refuse("Cette personne a déjà une puce d'accès. Actualisez la page pour la voir.");
    }
    hold(db, personneId, puceId, access);
    for (const { id } of db.all('horaire_installation', { defaut_employe: true })) carry(db, puceId, id!);
  });

  /** The new badge opens what the old one did. */
  administration.get('/api/puce/echangePuceAccesEmploye', ({ db, query }) => {
    const { oldPuceId, newPuceId, personneId } = exchanged(query);
    if (isExchanged(db, personneId, oldPuceId, newPuceId)) return;
    hold(db, personneId, newPuceId, access);
    for (const { id } of db.all('horaire_installation_puce', { puce_id: oldPuceId })) {
      db.save('horaire_installation_puce', { id, puce_id: newPuceId });
    }
    release(db, personneId, oldPuceId, newPuceId);
  });

  administration.get('/api/puce/addModelePuceAccesEmploye', ({ db, query }) => {
    const { personneId, puceId, horaireInstallationId } = check(query, {
      personneId: 'text',
      puceId: 'integer',
      horaireInstallationId: 'integer',
    });
    if (!db.one('horaire_installation', { id: horaireInstallationId })) notFound("Ce modèle n'existe plus.");
    if (!isHeldBy(db, personneId, puceId)) refuse(notHers);
    carry(db, puceId, horaireInstallationId);
  });
});

const notHers = "Cette puce n'est plus celle de cette personne.";

const exchanged = (query: unknown) =>
  check(query, { oldPuceId: 'integer', newPuceId: 'integer', personneId: 'text' });

const isHeldBy = (db: Db, personne_id: string, puce_id: number): boolean =>
  !!db.one('educatrice_puce', { personne_id, puce_id }) || !!db.one('personne', { id: personne_id, puce_id });

/** The question may come twice. A badge that is no longer hers gives her nothing of what it opens. */
function isExchanged(db: Db, personneId: string, oldPuceId: number, newPuceId: number): boolean {
  if (isHeldBy(db, personneId, oldPuceId)) return false;
  return isHeldBy(db, personneId, newPuceId) || refuse(notHers);
}

function hold(db: Db, personne_id: string, puce_id: number, kind: number): void {
  claim(db, personne_id, puce_id, kind);
  if (!db.one('educatrice_puce', { personne_id, puce_id }))
    db.save('educatrice_puce', { personne_id, puce_id });
}

/** The person's own record may name the badge too: another one takes its place there. */
function release(db: Db, personne_id: string, puce_id: number, next: number | null): void {
  db.remove('educatrice_puce', { personne_id, puce_id });
  const personne = db.one('personne', { id: personne_id });
  if (personne?.puce_id === puce_id) db.save('personne', { id: personne_id, puce_id: next });
}

function carry(db: Db, puce_id: number, horaire_installation_id: number): void {
  const carried = { puce_id, horaire_installation_id };
  if (!db.one('horaire_installation_puce', carried)) db.save('horaire_installation_puce', carried);
}
