import { rules, sql } from '../rules.ts';

/** What is taken off the walls is kept nowhere: photos show children, mostly. */
export default rules((on) => {
  on.saved('screen', ({ db, row, state }) => {
    if (state !== 'Deleted') return;
    db.remove('source_detail_screen', { screen_id: row.id });
    db.remove('screen_installation', { screen_id: row.id });
  });

  on.saved('source_detail', ({ db, row, state }) => {
    if (state !== 'Deleted') return;
    for (const type of ['source_detail_screen', 'source_detail_image', 'source_detail_calendrier'] as const)
      db.remove(type, { source_detail_id: row.id });
  });

  // A photo is saved together with the series that shows it.
  on.saved('source_detail_image', ({ db, state }) => {
    if (state === 'Deleted')
      db.remove(
        'photo',
        sql`NOT EXISTS (SELECT 1 FROM source_detail_image WHERE photo.id IN (photo_id, photo1_id))`,
      );
  });
});
