import { alerte } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { canUse, usualSetting } from './alertes.ts';
import { api, check, droit, notFound } from '../api.ts';
import type { Db } from '../db.ts';
import { keepWords } from '../entity-service/former.ts';

const [users, parents] = [2, 3];

/** The alerts that the client uses, and those that it could use. */
export default api((all) => {
  const app = all.for(droit.administration);

  app.get('/api/parametres/alertes', ({ db }) => {
    const rappels = new Map(db.all('rappel').map((rappel) => [rappel.id, rappel]));
    return db.all('rappel_bc').map((setting) => {
      const rappel = rappels.get(setting.rappel_id);
      const { rappel_id, statut, sujet, send_type, unite_rappel_suivi, frequence_rappel_suivi } = setting;
      return {
        rappel_id,
        statut,
        sujet,
        send_type,
        unite_rappel_suivi,
        frequence_rappel_suivi,
        description: setting.rappel_description ?? rappel?.description,
        type: rappel?.type,
        fields: fieldsOf(rappel),
      };
    });
  });

  app.get('/api/parametres/alertes_avail', ({ db }) => {
    return unused(db).map(({ id, description }) => ({ id, description }));
  });
  app.get('/api/parametres/alertes_def', ({ db, query }) => {
    const { id } = check(query, { id: 'integer?' });
    // Nobody begins to offer places to parents by the way.
    const isWanted = (rappel: Row<'rappel'>) => (id ? rappel.id === id : rappel.id !== alerte.proposerPlaces);
    for (const rappel of unused(db).filter(isWanted)) db.save('rappel_bc', usualSetting(rappel));
    return true;
  });

  app.get('/api/parametres/alerte_templates', ({ db, query }) => {
    const { rappel_id, template, template2 } = settingOf(db, check(query, { rappelId: 'integer' }).rappelId);
    const type = db.one('rappel', { id: rappel_id })?.type;
    return {
      rappel_id,
      template,
      template2,
      template_visible: type !== users,
      template2_visible: type !== parents,
    };
  });
  app.post('/api/parametres/updateTemplates', ({ db, body }) => {
    const texts = check(body, { rappel_id: 'integer', template: 'text?', template2: 'text?' });
    const before = settingOf(db, texts.rappel_id);
    keepWords(body, before);
    db.save('rappel_bc', { ...before, ...texts });
    return true;
  });
  app.post('/api/parametres/updatealerte', ({ db, body }) => {
    const setting = check(body, {
      rappel_id: 'integer',
      sujet: 'text',
      statut: 'integer',
      unite_rappel_suivi: 'integer?',
      frequence_rappel_suivi: 'integer?',
    });
    const before = settingOf(db, setting.rappel_id);
    keepWords(body, before);
    db.save('rappel_bc', { ...before, ...setting });
    return true;
  });

  app.get('/api/parametres/deactivatealert', ({ db, query }) => {
    db.remove('rappel_bc', { rappel_id: check(query, { rappelId: 'integer' }).rappelId });
    return true;
  });

  // A switch leaves the client's own texts as they are: an alert that is off goes to nobody.
  app.get('/api/parametres/GetListParamRappelBc', ({ db }) => {
    const on = new Set(db.all('rappel_bc').flatMap(({ rappel_id, statut }) => (statut ? [rappel_id] : [])));
    return db.all('rappel').map(({ id }) => ({ RappelId: id, Actif: on.has(id) }));
  });
  app.get('/api/parametres/ActivateRappelBc', ({ db, query }) => {
    const { rappelId: id } = check(query, { rappelId: 'integer' });
    const usual = usualSetting(db.one('rappel', { id }) ?? notFound('Alerte inconnue.'));
    const setting = db.one('rappel_bc', { rappel_id: id });
    db.save('rappel_bc', { ...usual, ...setting, statut: setting?.statut || usual.statut });
    return true;
  });
  app.get('/api/parametres/DeactivateRappelBc', ({ db, query }) => {
    const setting = db.one('rappel_bc', { rappel_id: check(query, { rappelId: 'integer' }).rappelId });
    if (setting) db.save('rappel_bc', { ...setting, statut: 0 });
    return true;
  });
});

function settingOf(db: Db, rappel_id: number): Row<'rappel_bc'> {
  return db.one('rappel_bc', { rappel_id }) ?? notFound("Cette alerte n'est plus utilisée.");
}

function unused(db: Db): Row<'rappel'>[] {
  const used = new Set(db.all('rappel_bc').map(({ rappel_id }) => rappel_id));
  return db.all('rappel').filter(({ id }) => !used.has(id) && canUse(db, id));
}

/** What the usual texts of an alert name. */
const fieldsOf = (rappel: Row<'rappel'> | undefined): string[] => {
  const texts = [rappel?.sujet, rappel?.message, rappel?.message2].join(' ');
  return [...new Set([...texts.matchAll(/\?\{(\w+)\}/g)].map(([, name]) => name!))];
};
