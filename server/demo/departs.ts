import { day, demo, type Demo } from '../demo.ts';
import { sql } from '../sql.ts';

/** Who has picked the children up lately: most often a parent, now and then somebody else. */
export default demo(
  250_000,
  (d) => fillSince(d, day(-28)),
  (d, db) => {
    const [last] = db.all('presence_depart_personne', sql`TRUE ORDER BY pickup_time DESC LIMIT 1`);
    fillSince(d, last ? day(1, last.pickup_time!) : day());
  },
);

function fillSince(d: Demo, since: string) {
  const children = new Map(d.all('personne', { personne_type_id: -1 }).map((enfant) => [enfant.id, enfant]));
  const contacts = Map.groupBy(
    d.all('personne_lien', { aut_venir_chercher: true }),
    ({ personne_id }) => personne_id,
  );
  // From these periods children go to class.
  const toClass = new Set(d.all('service', { depart_auto: true }).map(({ id }) => id));
  for (const { personne_id, fin, service_id, bc_id } of d.all('presence_fins', sql`date >= ${since}`)) {
    const enfant = children.get(personne_id);
    const known = contacts.get(personne_id);
    if (!enfant || !known || toClass.has(service_id)) continue;
    const other = d.random() < 0.04;
    const contact = d.pick(known);
    d.add('presence_depart_personne', {
      personne_id,
      bc_id,
      service_id,
      mf_id: enfant.mf_id,
      personne_pickup_id: other ? null : contact.personne_liee_id,
      personne_pickup_type_id: other ? 0 : contact.type,
      personne_autre: other ? 'Une voisine' : null,
      note: other ? 'Prévenu par téléphone ce matin.' : null,
      pickup_time: fin,
    });
  }
}
