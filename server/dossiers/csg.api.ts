import type { Row } from '#domain/entities/index';
import { api, now, sql, droit } from '../api.ts';
import type { Db } from '../db.ts';

const [waiting, sent, refused] = [1, 2, 3];
/** The provincial system takes its time. */
const duration = 4_000;
const begun = new WeakMap<Db, number>();

/** Children's files on their way to the provincial system: all that wait leave together. */
export default api((app) => {
  app.for(droit.enfants).get('/api/csg/inprogress', ({ db, outbox }) => {
    const enfants = db.all('enfant', { csg_statut: waiting });
    const start = begun.get(db);
    if (enfants.length && start === undefined) begun.set(db, Date.now());
    if (enfants.length && Date.now() - (start ?? Date.now()) < duration) return 1;
    begun.delete(db);
    for (const enfant of enfants) transfer(db, enfant);
    if (enfants.length)
      outbox.send(
        'partner',
        'CSG',
        enfants.map(({ personne_id }) => personne_id),
      );
    return 0;
  });
});

/** A child is known there by a number, which depends on where she was born. */
function transfer(db: Db, enfant: Row<'enfant'>): void {
  const { personne_id, id_csg } = enfant;
  const number = enfant.nee_hors_quebec ? enfant.icsge_necsg : enfant.icsge_nirec;
  const id_transaction = `T${Date.now()}-${personne_id!.slice(0, 8)}`;
  const date_transaction = now();
  if (number) {
    const known = id_csg ?? `D${100_000 + db.all('enfant', sql`id_csg IS NOT NULL`).length}`;
    db.save('enfant', { personne_id, csg_statut: sent, id_csg: known });
  } else {
    db.save('enfant', { personne_id, csg_statut: refused });
    const code = 'E-110';
    if (!db.one('csg_log_code', { code }))
      db.save('csg_log_code', { code, description: "Le numéro NIREC ou NECSG de l'enfant manque." });
    db.save('csg_log_code_detail', { id_transaction, code });
  }
  const log = { id_transaction, personne_id, date_transaction, code_retour: number ? 0 : 1 };
  db.save(id_csg ? 'csg_log_parentenfant_upd' : 'csg_log_parentenfant_add', log);
}
