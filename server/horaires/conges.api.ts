import { droit, personnel } from '#domain/entities/codes';
import { prenomNom } from '#domain/rules/noms';
import { estPartie } from '../personnes/employes.ts';
import { byAddress, courrielDe } from '../personnes/destinataires.ts';
import { api, check, notFound, refuse, sql } from '../api.ts';
import type { Sql } from '../sql.ts';

const statuts = ['reçue', 'en traitement', 'acceptée', 'refusée'] as const;

/** Tells the other side by e-mail of what was written last about a leave request. */
export default api((app) => {
  app.for(droit.conges, droit.gererConges).get('/api/demande/send', ({ db, user, query, outbox }) => {
    const { demandeEmployeId: id } = check(query, { demandeEmployeId: 'integer' });
    const demande = db.one('demande_employe', { id }) ?? notFound("Cette demande n'existe plus.");
    const isManager = user.roles.has(droit.gererConges);
    if (!isManager && demande.personne_id !== user.personneId)
      refuse("Cette demande est celle de quelqu'un d'autre.");
    // What she has just written herself: the other side may have written meanwhile.
    const type = Number(isManager);
    const [last] = db.all(
      'demande_employe_conversation',
      sql`demande_employe_id = ${id} AND type = ${type} ORDER BY date DESC, id DESC`,
    );
    const employe = db.one('personne', { id: demande.personne_id });
    const days = db.all('demande_employe_date', sql`demande_employe_id = ${id} ORDER BY date`);
    const content = {
      subject: `Demande de congé ${statuts[demande.statut ?? 0]}`,
      employe: prenomNom(employe),
      dates: days.map(({ date }) => date?.slice(0, 10)),
      message: last?.message ?? '',
    };
    if (isManager) {
      const address = employe && courrielDe(employe);
      outbox.send(
        'email',
        address || refuse("Cet employé n'a pas d'adresse courriel. Inscrivez-la dans son dossier."),
        content,
      );
      return true;
    }
    // Those who asked to hear of the requests of this installation, else whoever answers requests.
    const asked = sql`SELECT personne_id FROM educatrice_installation
      WHERE installation_id = ${demande.installation_id} AND demande_conge = 1`;
    const answering = sql`SELECT personne_id FROM role_personne WHERE role_id = ${droit.gererConges}`;
    const reached = (who: Sql) => {
      const found = db.all('personne', sql`personne_type_id IN ${personnel} AND id IN (${who})`);
      return [...byAddress(found.filter((one) => !estPartie(one))).keys()];
    };
    const addresses = [asked, answering].map(reached).find((found) => found.length);
    if (!addresses)
      return refuse('Personne ne reçoit les demandes de congés de cette installation. Avisez la direction.');
    for (const address of addresses) outbox.send('email', address, content);
    return true;
  });
});
