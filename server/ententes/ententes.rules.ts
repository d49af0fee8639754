import type { Db } from '../db.ts';
import { parentsOf } from '../personnes/parents.ts';
import { day, rules } from '../rules.ts';

/** Weeks belong to their agreement, and go with it; a parent answers for it. */
export default rules((on) => {
  on.saved('contrat', ({ db, row, state }) => {
    if (state === 'Deleted') db.remove('contrat_detail', { contrat_id: row.id });
    else if (!row.parent_id) nommerResponsable(db, row.personne_id);
  });
  on.saved('personne_lien', ({ db, row: { personne_id, personne_liee_id }, state }) => {
    // Who is no contact of the child any more answers for what is past alone.
    if (state === 'Deleted' && !db.one('personne_lien', { personne_id, personne_liee_id })) {
      for (const { id, date_fin } of db.all('contrat', { personne_id, parent_id: personne_liee_id }))
        if (!date_fin || date_fin >= day()) db.save('contrat', { id, parent_id: null });
    }
    nommerResponsable(db, personne_id);
  });
});

/** The parent who was entered first answers for the agreements that name nobody. */
function nommerResponsable(db: Db, enfantId: string | null): void {
  const contrats = enfantId ? db.all('contrat', { personne_id: enfantId, parent_id: null }) : [];
  if (!contrats.length) return;
  const parents = new Set(parentsOf(db, [enfantId!]).map(({ id }) => id));
  const parent_id = db
    .all('personne_lien', { personne_id: enfantId })
    .sort((a, b) => a.id! - b.id!)
    .find(({ personne_liee_id }) => parents.has(personne_liee_id))?.personne_liee_id;
  if (parent_id) for (const { id } of contrats) db.save('contrat', { id, parent_id });
}
