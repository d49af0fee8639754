import { etat } from '#domain/entities/codes';
import { companions, isUsed } from './usage.ts';
import { check, having, rules, sql, type Asked } from '../rules.ts';

/** Lists of the client: without a parameter, what screens offer for a choice. */
export default rules((on) => {
  // Whoever looks after some installations alone looks after the one that she adds too.
  on.saved('installation', ({ db, row, state, user }) => {
    const installation_id = row.id;
    if (state === 'Deleted') for (const type of companions.installation) db.remove(type, { installation_id });
    if (state !== 'Added' || !user) return;
    const { personneId: personne_id } = user;
    if (db.one('educatrice_installation', { personne_id }))
      db.save('educatrice_installation', { personne_id, installation_id });
  });

  on.saved('milieu_familial', ({ db, row, state }) => {
    if (state === 'Deleted')
      for (const type of companions.milieu_familial) db.remove(type, { mf_id: row.id });
  });

  // The list may have offered to delete a row before a colleague chose it for a child.
  for (const type of [
    'allergie',
    'medicament',
    'groupe_age',
    'service',
    'milieu_familial',
    'installation',
    'horairecode',
    'fonction',
  ] as const) {
    on.saved(type, ({ db, row, state, user, refuse }) => {
      if (user && state === 'Deleted' && isUsed(db, type, row.id!))
        refuse('Cette valeur ne peut être supprimée car elle est utilisée.');
    });
  }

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
