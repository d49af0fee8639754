import { droit } from '#domain/entities/codes';
import { rules } from '../rules.ts';

const supprimee = -1;

export default rules((on) => {
  on.saved('demande_employe_conversation', ({ row, state, db, user, refuse }) => {
    if (!user || state !== 'Added') return;
    // It is in nobody's list any more: the other side would look for it in vain.
    if (db.one('demande_employe', { id: row.demande_employe_id })?.etat === supprimee) {
      refuse('Cette demande a été supprimée entre-temps.');
    }
  });
  // A leave that is being answered, or is granted, gets no more days from the employee.
  on.saved('demande_employe_date', ({ row, db, user, refuse }) => {
    if (!user || user.roles.has(droit.gererConges) || user.roles.has(droit.administration)) return;
    if (db.one('demande_employe', { id: row.demande_employe_id })?.statut) {
      refuse('Cette demande est déjà traitée. Faites-en une nouvelle pour ces journées.');
    }
  });
});
