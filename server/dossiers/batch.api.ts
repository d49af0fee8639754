import { etat } from '#domain/entities/codes';
import { api, check, droit, notFound, sql } from '../api.ts';
import type { Db } from '../db.ts';

const commands: readonly { description: string; run: (db: Db) => void }[] = [
  {
    description: 'Retirer les enfants archivés des remplacements de groupes',
    run: (db) => {
      db.remove(
        'groupe_remplacement',
        sql`personne_id NOT IN (SELECT id FROM personne WHERE statut = ${etat.actif})`,
      );
      renumber(db);
    },
  },
  { description: "Renuméroter l'ordre des remplacements de groupes", run: renumber },
];

/** Maintenance of the client's data, each in one go. */
export default api((app) => {
  const administration = app.for(droit.administration);
  administration.get('/api/batch/commands', () =>
    commands.map(({ description }, id) => ({ id, description })),
  );
  administration.post('/api/batch/execute', ({ db, body }) => {
    const { id } = check(body, { id: 'integer' });
    (commands[id] ?? notFound('Traitement inconnu.')).run(db);
    return true;
  });
});

/** From 1 in every group, without gaps. */
function renumber(db: Db): void {
  const places = new Map<string | null, number>();
  for (const { id, mf_id, ordre } of db.all('groupe_remplacement', sql`TRUE ORDER BY ordre, id`)) {
    const place = (places.get(mf_id) ?? 0) + 1;
    places.set(mf_id, place);
    if (place !== ordre) db.save('groupe_remplacement', { id, ordre: place });
  }
}
