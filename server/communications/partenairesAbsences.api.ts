import { alerte } from '#domain/entities/codes';
import { api, check, droit, refuse } from '../api.ts';
import { lienAvec, lier } from '../partenaires/liens.ts';

/** Whether the parents' journal and the communication notebook ask parents to confirm absences. */
export default api((app) => {
  for (const [product, update] of [
    ['ribambo', 'updateRIBAMBO'],
    ['norvise', 'updatenorvise'],
  ] as const) {
    app.for(droit.administration).get(`/api/Parametres/${product}`, ({ db }) => ({
      ConfirmationAbsence: !!lienAvec(db, 'absences')?.[product],
    }));
    app.for(droit.administration).post(`/api/Parametres/${update}`, ({ db, body }) => {
      const { ConfirmationAbsence } = check(body, { ConfirmationAbsence: 'boolean' });
      if (ConfirmationAbsence && db.one('rappel_bc', { rappel_id: alerte.proposerPlaces })?.statut)
        refuse("Des places sont maintenant offertes par SMS. Désactivez d'abord ces propositions.");
      lier(db, 'absences', { ...lienAvec(db, 'absences'), [product]: ConfirmationAbsence });
      return true;
    });
  }
});
