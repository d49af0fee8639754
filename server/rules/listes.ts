import { etat } from '../../domain/entities/codes.ts';
import { check, having, rules, sql, type Asked } from '../rules.ts';

/** Lists of the client: without a parameter, what screens offer for a choice. */
export default rules((on) => {
  on.asked('milieu_familial', unlessAll);
  on.asked('installation', unlessAll);
  on.asked('medicament', ({ parameters }) => {
    const { isSystem } = check(parameters, { isSystem: 'boolean?' });
    return sql`ifnull(systeme, 0) = ${isSystem ?? false}`;
  });
  on.asked('tableau', having({ type: 'type' }));
  on.asked('suivi_date', having({ suiviId: 'suivi_id' }));
  on.asked('source_detail_image', having({ sourceDetailId: 'source_detail_id' }));
});

function unlessAll({ parameters }: Asked) {
  const { allStatus } = check(parameters, { allStatus: 'boolean?' });
  return allStatus ? undefined : sql`ifnull(statut, ${etat.actif}) = ${etat.actif}`;
}
