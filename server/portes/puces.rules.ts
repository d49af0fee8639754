import { typePersonne } from '#domain/entities/codes';
import { rules, sql } from '../rules.ts';
import { takeBack } from './puces.ts';

const autres: readonly (number | null)[] = [
  typePersonne.enfant,
  typePersonne.employe,
  typePersonne.utilisateur,
];

/** Who fetches no child any more has no use for a badge: somebody else may get it. */
export default rules((on) => {
  on.saved('personne_lien', ({ db, row: { personne_liee_id: id }, state }) => {
    if (state !== 'Deleted' || db.one('personne_lien', sql`${id} IN (personne_id, personne_liee_id)`)) return;
    const { personne_type_id: type = null, puce_id } = db.one('personne', { id }) ?? {};
    if (puce_id && !autres.includes(type)) takeBack(db, puce_id);
  });
});
