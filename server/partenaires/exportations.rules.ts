import { categorieDocument } from '#domain/entities/codes';
import { destinationsActives, exporter, ficheOf, photoOf } from './applicationsLiees.ts';
import { rules } from '../rules.ts';

/** Linked applications hear of every change by themselves. */
export default rules((on) => {
  on.saved('personne', ({ db, outbox, row, state }) => {
    const vers = destinationsActives(db);
    if (vers.length && state !== 'Deleted') exporter(db, outbox, ficheOf(db, row), vers);
  });
  on.saved('documents', ({ db, outbox, row, state }) => {
    if (state === 'Deleted' || row.categorie_id !== categorieDocument.photo) return;
    const vers = destinationsActives(db);
    if (vers.length) exporter(db, outbox, photoOf(db, db.one('personne', { id: row.personne_id })), vers);
  });
});
