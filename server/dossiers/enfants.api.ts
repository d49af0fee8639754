import { dossierOuvert, etat, typePersonne } from '#domain/entities/codes';
import { accountsOf } from '../accounts/accounts.ts';
import { clients } from '../accounts/clients.ts';
import { api, check, droit } from '../api.ts';
import { adresseLibre } from '../personnes/parents.ts';
import { administratorsOnly } from '../session.ts';

/** What the lists and files of children have the server do at once. */
export default api((app) => {
  /** An empty file, which no list shows until it has been filled in and saved. */
  app.for(droit.administration).post('/api/personne/createEnfant', ({ db, common, user }) => {
    return db.save('personne', {
      personne_type_id: typePersonne.enfant,
      statut: etat.nouveau,
      bc_id: clients[user.client].id,
      installation_id:
        accountsOf(common).profile(user.key)?.installation_id ?? db.all('installation')[0]?.id ?? null,
    });
  });

  /** The person stays: she may be a contact of others. Asked again, it is done already. */
  app.for(droit.enfants).get('/api/personne/supprimerContact', ({ db, query, user }) => {
    const { contactId, enfantId } = check(query, { contactId: 'text', enfantId: 'text' });
    if (!db.one('personne', { id: enfantId })?.import_key?.includes(dossierOuvert)) administratorsOnly(user);
    db.remove('personne_lien', { personne_id: enfantId, personne_liee_id: contactId });
    return true;
  });

  /** Whether she may write a contact's address. */
  app.for(droit.enfants).get('/api/personne/adresseLibre', ({ common, db, query }) => {
    const contact = db.one('personne', { id: check(query, { contactId: 'text' }).contactId });
    return !!contact && adresseLibre(common, db, contact);
  });
});
