/*
 * Sends files and photos to the linked applications when a person, a family link or a document is
 * saved. Each rule asks first which destinations are active and stops if there are none. The files
 * themselves come from `ficheOf` and `photoOf`, and `exporter` sends and logs them.
 */
import { categorieDocument, typePersonne } from '#domain/entities/codes';
import { childrenOf } from '../personnes/parents.ts';
import { destinationsActives, exporter, ficheOf, photoOf } from './applicationsLiees.ts';
import { rules } from '../rules.ts';

/** What they read of a parent. */
const lus = ['nom', 'prenom', 'usager', 'statut'] as const;

/** Linked applications hear of every change by themselves. */
export default rules((on) => {
  on.saved('personne', ({ db, outbox, row, old, state }) => {
    const vers = destinationsActives(db);
    if (!vers.length || state === 'Deleted') return;
    exporter(db, outbox, ficheOf(db, row), vers);
    // A child's file names her parents.
    if (
      !old ||
      row.personne_type_id !== typePersonne.parent ||
      lus.every((field) => row[field] === old[field])
    )
      return;
    // A new parent has stopped above, since the saving of the link sends the child's file. A
    // corrected `usager` gets here and sends the children's files again.
    for (const enfant of db.all('personne', { id: childrenOf(db, row.id!, row.personne_type_id) }))
      exporter(db, outbox, ficheOf(db, enfant), vers);
  });
  on.saved('personne_lien', ({ db, outbox, row }) => {
    const vers = destinationsActives(db);
    const enfant = vers.length && db.one('personne', { id: row.personne_id });
    if (enfant) exporter(db, outbox, ficheOf(db, enfant), vers);
  });
  on.saved('documents', ({ db, outbox, row, state }) => {
    if (state === 'Deleted' || row.categorie_id !== categorieDocument.photo) return;
    const vers = destinationsActives(db);
    if (vers.length) exporter(db, outbox, photoOf(db, db.one('personne', { id: row.personne_id })), vers);
  });
});
