import { rules } from '../rules.ts';

/** Weeks belong to their agreement, and go with it. */
export default rules((on) => {
  on.saved('contrat', ({ db, row, state }) => {
    if (state === 'Deleted') db.remove('contrat_detail', { contrat_id: row.id });
  });
});
