import { at, day, demo, type Demo } from '../demo.ts';
import { sql } from '../sql.ts';

/** Children who ended their day with another group: at the end of the afternoon the small ones join the others. */
export default demo(
  645_000,
  (d) => fillSince(d, day(-21)),
  (d, db) => {
    const [last] = db.all('presence_lieu', sql`TRUE ORDER BY date DESC LIMIT 1`);
    fillSince(d, last ? day(1, last.date!) : day(-1));
  },
);

function fillSince(d: Demo, since: string) {
  const groupes = d.all('milieu_familial');
  const children = new Map(d.all('personne', { personne_type_id: -1 }).map((enfant) => [enfant.id, enfant]));
  const placeOf = new Map(
    [...children.values()].map(({ mf_id, installation_id }) => [mf_id, installation_id]),
  );
  const late = d.all(
    'presence_histo',
    sql`statut = 0 AND start_time >= ${since} AND start_time < ${day()} AND substr(end_time, 12, 5) > '16:45'`,
  );
  for (const { personne_id, bc_id, service_id, start_time } of late) {
    const enfant = children.get(personne_id);
    if (!enfant || d.random() > 0.2) continue;
    const others = groupes.filter(
      ({ id }) => id !== enfant.mf_id && placeOf.get(id) === enfant.installation_id,
    );
    if (!others.length) continue;
    const date = day(0, start_time!);
    const debut = at(date, `16:${30 + Math.floor(d.random() * 15)}`);
    d.add('presence_lieu', { personne_id, bc_id, service_id, mf_id: d.pick(others).id, date, debut });
  }
}
