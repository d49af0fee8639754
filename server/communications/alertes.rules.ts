import { alerte } from '#domain/entities/codes';
import { prenomNom } from '#domain/rules/noms';
import { childrenOf } from '../personnes/parents.ts';
import { rules } from '../rules.ts';
import { alerter, canUse } from './alertes.ts';

/** Which alerts a client can use, and those that leave as soon as something happens. */
export default rules((on) => {
  on.saved('rappel_bc', ({ db, row, old, state, user, refuse }) => {
    if (user && state !== 'Deleted' && row.statut && !old?.statut && !canUse(db, row.rappel_id))
      refuse(
        "Les places sont offertes par SMS seulement, et un autre produit confirme maintenant les absences. Désactivez-le d'abord.",
      );
  });

  on.saved('message_destinataire', ({ db, outbox, row, old }) => {
    if (!old || old.answer || !row.answer) return;
    const parent = db.one('personne', { id: row.personne_id });
    const ids = parent ? childrenOf(db, parent.id!, parent.personne_type_id!) : [];
    const enfants = db.all('personne', { id: ids });
    const question = row.body_final ?? '';
    const named = enfants.filter((enfant) => question.includes(prenomNom(enfant)));
    const noms = (named.length ? named : enfants).map(prenomNom);
    alerter({ db, outbox }, alerte.reponseSms, {
      values: {
        parent: prenomNom(parent) || row.to || '',
        enfant: new Intl.ListFormat('fr-CA').format(noms),
        question,
        reponse: row.answer,
      },
      installations: enfants.map(({ installation_id }) => installation_id),
    });
  });

  on.saved('covid_questionnaire', ({ db, outbox, row, state }) => {
    if (state !== 'Added' || !Object.values(row).includes(true)) return;
    const enfant = db.one('personne', { id: row.personne_id });
    alerter({ db, outbox }, alerte.declarationPositive, {
      values: { nom: prenomNom(enfant) },
      installations: [enfant?.installation_id ?? null],
    });
  });
});
