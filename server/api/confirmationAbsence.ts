import { api, check, droit } from '../api.ts';
import { reglage, setReglage } from '../reglages.ts';

const usual = { ConfirmationAbsence: false };

/** Whether the parents' journal and the communication notebook ask parents to confirm absences. */
export default api((app) => {
  for (const [product, update] of [
    ['ribambo', 'updateRIBAMBO'],
    ['norvise', 'updatenorvise'],
  ] as const) {
    app.get(`/api/Parametres/${product}`, ({ db }) => reglage(db, product, usual));
    app.for(droit.administration).post(`/api/Parametres/${update}`, ({ db, body }) => {
      setReglage(db, product, check(body, { ConfirmationAbsence: 'boolean' }));
      return true;
    });
  }
});
