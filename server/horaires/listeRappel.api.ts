import type { Row } from '#domain/entities/index';
import { api, check, droit, notFound } from '../api.ts';
import type { Db } from '../db.ts';
import { employe } from '../personnes/employes.ts';
import {
  absenteDe,
  quartLibre,
  quartsOf,
  quittesPour,
  remplacementsOf,
  storeQuart,
  withKey,
} from './quarts.ts';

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
      liberer(db, personneId, horaire);
      db.save('horaire', { id: horaireId, personne_id });
      return 'true';
    }
    // An acceptance that is sent again, as after a lost answer.
    if (horaire.personne_id === personne_id) return 'true';
    const replacing = remplacementsOf(db, horaireId);
    const free = replacing.find((row) => !row.personne_id);
    if (replacing.length && !free)
      return replacing.some((row) => row.personne_id === personne_id) ? 'true' : 'false';
    liberer(db, personneId, free ?? horaire);
    db.save('horaire', { ...(free ?? quartLibre(db, horaire)), personne_id });
    return 'true';
  });
});

/** The shifts that she leaves for this one wait for somebody else. */
function liberer(db: Db, personneId: string, pris: Row<'horaire'>): void {
  const quarts = quartsOf(db, pris.start_time!, pris.start_time!, personneId).map(withKey);
  for (const { id } of quittesPour(db, pris, quarts)) {
    storeQuart(db, id!);
    db.save('horaire', { id, personne_id: null });
  }
}
