import { etat, typePersonne } from '#domain/entities/codes';
import { clients } from '../accounts/clients.ts';
import { api, check, droit, notFound, type Call } from '../api.ts';
import { exporter, ficheOf } from '../partenaires/applicationsLiees.ts';
import { norvise } from '../partenaires/norvise.ts';

/** What the files of users have the server do at once. */
export default api((app) => {
  const admin = app.for(droit.administration);

  /** An empty file, which no list shows until it has been filled in and saved. */
  admin.post('/api/personne/createUser', ({ db, user }) => {
    const { id, statut, personne_type_id } = db.save('personne', {
      personne_type_id: typePersonne.utilisateur,
      statut: etat.nouveau,
      bc_id: clients[user.client].id,
    });
    return { id, statut, personne_type_id };
  });

  /** Is the employee left out of what goes to the communication notebook by itself? */
  admin.get('/api/account/exsyncnorvise', (call) => norvise.isExcluded(call.db, personIn(call)));

  admin.get('/api/account/delexsyncnorvise', (call) => {
    const { db, outbox } = call;
    const id = personIn(call);
    norvise.include(db, id);
    exporter(db, outbox, ficheOf(db, db.one('personne', { id })!));
    return true;
  });
});

function personIn({ db, query }: Call): string {
  const { id } = check(query, { id: 'text' });
  return db.one('personne', { id })?.id ?? notFound('Personne inconnue.');
}
