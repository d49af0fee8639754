import { api, check, droit, notFound } from '../api.ts';
import { employe } from '../personnes/employes.ts';
import { storeQuart } from './quarts.ts';
import { absenteDe, quartLibre, quitterDoubles, remplacementsOf } from './remplacements.ts';

/** Gives a shift to the employee who has accepted it. */
export default api((app) => {
  /** The client waits for this very text; any other answer means that somebody else has the shift already. */
  app.for(droit.listeRappel).get('/api/liste_rappel/remplace', ({ db, query }) => {
    const { horaireId, personneId } = check(query, { horaireId: 'integer', personneId: 'text' });
    storeQuart(db, horaireId);
    const horaire = db.one('horaire', { id: horaireId }) ?? notFound("Cet horaire n'existe plus.");
    const { id: personne_id } = employe(db, personneId) ?? notFound('Employé inconnu.');
    if (absenteDe(db, horaire) === personneId) return 'false';
    if (!horaire.personne_id) {
      const pris = db.save('horaire', { id: horaireId, personne_id });
      // In somebody's place, she leaves them wherever it is entered.
      if (!pris.horaire_id) quitterDoubles(db, pris);
      return 'true';
    }
    // An acceptance that is sent again, as after a lost answer.
    if (horaire.personne_id === personne_id) return 'true';
    const replacing = remplacementsOf(db, horaireId);
    const free = replacing.find((row) => !row.personne_id);
    if (replacing.length && !free)
      return replacing.some((row) => row.personne_id === personne_id) ? 'true' : 'false';
    db.save('horaire', { ...(free ?? quartLibre(db, horaire)), personne_id });
    return 'true';
  });
});
