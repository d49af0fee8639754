import { typePersonne } from '#domain/entities/codes';
import { api, check, day, droit, sql } from '../api.ts';
import { within } from '../rules.ts';
import { lienAvec } from './liens.ts';
import { countWaiting, requestPresences, takeBack } from './transfertsComptables.ts';

/** Exchanges with programs in the client's own building. */
export default api((app) => {
  const asked = app.forFamilies(droit.enfants, droit.employes, droit.feuillesTemps, droit.bureau);
  asked.get('/api/synchro/isSynchro', ({ db }) => !!lienAvec(db, 'comptable'));
  // No companion program does the work in the application's place.
  for (const question of ['synchrokavelo', 'doorkavelo']) asked.get(`/api/synchro/${question}`, () => false);
  // Presences and hours can be exported, wherever people's files come from.
  for (const question of ['canExportEmployeFT', 'canExportChildPresence', 'data/isActive'])
    app
      .for(droit.feuillesTemps, droit.bureau)
      .get(`/api/synchro/${question}`, ({ user }) => user.client === 'cpe');

  const office = app.for(droit.bureau);
  office.post('/api/presence/2/transfert_all', ({ db, body }) => {
    const { startDate, endDate, installationIds, selection } = check(body, {
      startDate: 'date',
      endDate: 'date',
      installationIds: ['integer'],
      selection: ['text'],
    });
    const whose = selection.length
      ? sql`personne_id IN ${selection}`
      : sql`installation_id IN ${installationIds}`;
    const children = sql`personne_id IN (SELECT id FROM personne WHERE personne_type_id = ${typePersonne.enfant})`;
    // Today goes on: it leaves once it is over.
    const isOver = sql`${within('start_time', startDate, endDate)} AND start_time < ${day()}`;
    requestPresences(db, sql`${isOver} AND ${children} AND ${whose}`);
    return true;
  });
  office.get('/api/presence/inprogress', ({ db }) => countWaiting(db, 'presence_histo'));
  app
    .for(droit.gererFeuillesTemps)
    .get('/api/presence/inprogressft', ({ db }) => countWaiting(db, 'presence_ft'));
  office.post('/api/presence/cancel_all_transfert', ({ db }) => {
    takeBack(db, 'presence_histo');
    return true;
  });
});
