import { api, check, droit, notFound } from '../api.ts';
import { storeQuart } from '../quarts.ts';

/** Gives a shift to the employee who has accepted it. */
export default api((app) => {
  /** The client waits for this very text; any other answer means that somebody else has the shift already. */
  app.for(droit.listeRappel).get('/api/liste_rappel/remplace', ({ db, query }) => {
    const { horaireId, personneId } = check(query, { horaireId: 'integer', personneId: 'text' });
    storeQuart(db, horaireId);
    const horaire = db.one('horaire', { id: horaireId }) ?? notFound("Cet horaire n'existe plus.");
    const { id: personne_id } = db.one('personne', { id: personneId }) ?? notFound('Employé inconnu.');
    if (!horaire.personne_id) {
      db.save('horaire', { id: horaireId, personne_id });
      return 'true';
    }
    // An acceptance that is sent again, as after a lost answer.
    if (horaire.personne_id === personne_id) return 'true';
    const replacing = db.all('horaire', { horaire_id: horaireId });
    const free = replacing.find((row) => !row.personne_id);
    if (replacing.length && !free)
      return replacing.some((row) => row.personne_id === personne_id) ? 'true' : 'false';
    const { horairecode_default_id } = db.one('liste_rappel_param', {}) ?? {};
    db.save('horaire', {
      ...(free ?? {
        ...horaire,
        id: null,
        horaire_id: horaireId,
        horaire_base_id: null,
        horairecode_id: horairecode_default_id,
        description: null,
        note_employe: null,
      }),
      personne_id,
    });
    return 'true';
  });
});
