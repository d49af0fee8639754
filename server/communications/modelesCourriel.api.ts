import { api, type Call, check, droit, sql } from '../api.ts';
import { keepWords } from '../entity-service/former.ts';

/** The texts with which staff begin their e-mails. */
export default api((all) => {
  const app = all.for(droit.bureau);

  const templates = ({ db }: Call) =>
    db
      .all('email_modele', sql`TRUE ORDER BY sortable(description)`)
      .map(({ id, description, modele }) => ({ id, description, template: modele }));
  app.get('/api/email/getAllEmailTemplates', templates);
  app.get('/api/email/getAllEmailTemplatesToUse', templates);

  app.post('/api/email/addEmailTemplate', ({ body, db }) => {
    const { template, ...row } = check(body, { description: 'text', template: 'text?' });
    db.save('email_modele', { ...row, modele: template });
  });

  app.post('/api/email/updateEmailTemplate', ({ body, db }) => {
    const { template, ...row } = check(body, {
      id: 'integer',
      description: 'text',
      template: 'text?',
    });
    const before = db.one('email_modele', { id: row.id });
    if (before) keepWords(body, { description: before.description, template: before.modele });
    db.save('email_modele', { ...row, modele: template });
  });

  app.post('/api/email/deleteEmailTemplate', ({ body, db }) => {
    db.remove('email_modele', check(body, { id: 'integer' }));
  });
});
