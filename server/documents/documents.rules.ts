import { etat } from '#domain/entities/codes';
import { prenomNom } from '#domain/rules/noms';
import { followAgreement } from '../ententes/ententes.ts';
import { check, day, having, rules, sql } from '../rules.ts';
import { completeDocuments, finirAutorisations } from './documentsEnfant.ts';
import { ficheDesPeriodes, retirerSignatures } from './fichesAssiduite.ts';
import { documents, formTypes } from './listesDocuments.ts';
import { askAgain } from './rappelsDocuments.ts';

/** What belongs to one child, and the documents that parents sign. */
export default rules((on) => {
  on.asked('contrat', having({ personneId: 'personne_id' }));
  on.asked('contrat_detail', ({ parameters }) => {
    const { personneId } = check(parameters, { personneId: 'text?' });
    return personneId
      ? sql`contrat_id IN (SELECT id FROM contrat WHERE personne_id = ${personneId})`
      : undefined;
  });
  on.saved('contrat', ({ db, row, state }) => {
    followAgreement(db, row.personne_id);
    const enfant = db.one('personne', { id: row.personne_id });
    const isOver = !!row.date_fin && row.date_fin < day();
    if (state === 'Deleted' || isOver || enfant?.statut !== etat.actif) return;
    // Whoever comes has papers to sign, without anybody asking for them.
    completeDocuments(db, enfant.id!);
    ficheDesPeriodes(db, row);
  });
  on.saved('contrat_detail', ({ db, row }) =>
    followAgreement(db, db.one('contrat', { id: row.contrat_id })?.personne_id),
  );
  on.saved('personne', ({ db, row, old }) => {
    if (old) finirAutorisations(db, row, old);
  });
  on.asked('medicament_personne', having({ personneId: 'personne_id' }));

  for (const type of formTypes) on.asked(type, ({ parameters }) => documents(type, parameters));

  on.saved('presence_histo', (saved) => {
    const { db, user } = saved;
    const retirees = retirerSignatures(db, saved);
    if (!retirees.length || !user) return;
    db.notices.add(
      "Fiche d'assiduité déjà signée : la signature du parent est retirée, et lui est demandée de nouveau pour :",
    );
    db.notices.add(prenomNom(db.one('personne', { id: saved.row.personne_id })));
    for (const thing of retirees) askAgain({ ...saved, user }, thing);
  });
});
