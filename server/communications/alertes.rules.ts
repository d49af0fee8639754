import { alertUsers } from './alertes.ts';
import { rules } from '../rules.ts';

const reponsesSms = 7;

/** Alerts that leave by themselves. */
export default rules((on) => {
  on.saved('message_destinataire', ({ db, outbox, row, old }) => {
    if (!old || old.answer || !row.answer) return;
    const parent = db.one('personne', { id: row.personne_id });
    alertUsers({ db, outbox }, reponsesSms, {
      parent: [parent?.prenom, parent?.nom].filter(Boolean).join(' ') || row.to || '',
      reponse: row.answer,
    });
  });
});
