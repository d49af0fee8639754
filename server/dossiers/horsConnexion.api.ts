import { etat } from '#domain/entities/codes';
import { api, check, day, droit, sql } from '../api.ts';
import { parsed } from '../check.ts';
import type { Db } from '../db.ts';
import { bundleOf, type Former } from '../entity-service/statements.ts';
import { save } from '../entity-service/save.ts';
import { comingTooLate, notTaken } from '../visites/rapportsVisiteSignes.ts';

/** Work without a connection: what to take along, and what comes back. */
export default api((app) => {
  const travellers = app.forHomes(
    ...([droit.presences, droit.presencesEmployes, droit.visites, droit.inspections] as const),
  );

  /** One line for each home daycare and each installation, with the next visit; the user's choices stay. */
  travellers.get('/breeze/Breeze/updateOfflineParam', ({ db }) => {
    const { id: offline_param_id } = db.one('offline_param', {}) ?? db.save('offline_param', {});
    for (const { id: mf_id } of db.all('milieu_familial', { statut: etat.actif })) {
      const line = db.one('offline_param_mf', { mf_id });
      const prochaine_visite = nextVisit(db, mf_id!);
      if (line && line.prochaine_visite === prochaine_visite) continue;
      db.save('offline_param_mf', { copy_local: false, ...line, offline_param_id, mf_id, prochaine_visite });
    }
    for (const { id: installation_id } of db.all('installation')) {
      if (db.one('offline_param_installation', { installation_id })) continue;
      db.save('offline_param_installation', { offline_param_id, installation_id, copy_local: false });
    }
    return true;
  });

  app.for(droit.visites, droit.inspections).post('/api/inspection/save', ({ db, body, user, outbox }) => {
    const { statements, former, tag } = check(body, {
      statements: ['text'],
      former: ['text'],
      tag: 'text?',
    });
    const before = former.map((text) => parsed(text, 'Valeurs précédentes illisibles.') as Former);
    const { entities, saveOptions } = bundleOf(statements, db, before);
    const late = comingTooLate(db, entities);
    const inTime = entities.filter((entity) => !late.includes(entity));
    save(db, { entities: inTime, saveOptions: tag ? { tag } : saveOptions }, user);
    // The rest of her day must not wait for it, and what she wrote must not be lost.
    const letter = notTaken(db, late);
    if (letter) outbox.send('email', user.email, letter);
    return true;
  });

  /** For the support staff: applies nothing. */
  travellers.post('/api/inspection/trace', ({ body, outbox }) => {
    const { statements, personneId } = check(body, { statements: ['text'], personneId: 'text?' });
    outbox.send(
      'partner',
      'Soutien Tolvanex',
      [`Usager ${personneId ?? 'inconnu'}`, ...statements].join('\n'),
    );
    return true;
  });
});

const nextVisit = (db: Db, mf_id: string): string | null => {
  const [visit] = db.all(
    'visitemf',
    sql`mf_id = ${mf_id} AND ladate >= ${day()} AND statut IS NOT 1 ORDER BY ladate, debut`,
  );
  return visit?.debut ?? visit?.ladate ?? null;
};
