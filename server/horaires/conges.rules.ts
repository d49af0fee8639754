import { droit } from '#domain/entities/codes';
import { rules } from '../rules.ts';

/** A leave that is being answered, or is granted, gets no more days from the employee. */
export default rules((on) => {
  on.saved('demande_employe_date', ({ row, db, user, refuse }) => {
    if (!user || user.roles.has(droit.gererConges) || user.roles.has(droit.administration)) return;
    if (db.one('demande_employe', { id: row.demande_employe_id })?.statut) {
      refuse('Cette demande est déjà traitée. Faites-en une nouvelle pour ces journées.');
    }
  });
});
