import { typePersonne } from '#domain/entities/codes';
import { rules, sql } from '../rules.ts';
import { isTaken, othersWith, stillComes, takeBack } from './puces.ts';

const autres: readonly (number | null)[] = [
  typePersonne.enfant,
  typePersonne.employe,
  typePersonne.utilisateur,
];

export default rules((on) => {
  /** A badge says who comes: a file that is saved with one holds to the same as the dialog that gives them. */
  on.saved('personne', ({ db, row: { id, puce_id }, old, state, user, refuse }) => {
    if (!user || state === 'Deleted' || !puce_id || puce_id === old?.puce_id) return;
    const others = othersWith(db, id!, puce_id);
    if (others.some(stillComes)) refuse(isTaken, 'puce_id');
    if (others.length) takeBack(db, puce_id, id!);
  });

  /** Who fetches no child any more has no use for a badge: somebody else may get it. */
  on.saved('personne_lien', ({ db, row: { personne_liee_id: id }, state }) => {
    if (state !== 'Deleted' || db.one('personne_lien', sql`${id} IN (personne_id, personne_liee_id)`)) return;
    const { personne_type_id: type = null, puce_id } = db.one('personne', { id }) ?? {};
    if (puce_id && !autres.includes(type)) takeBack(db, puce_id);
  });
});
