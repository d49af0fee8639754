import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { droit } from '#domain/entities/codes';
import { api, check, notFound, type OpenCall } from '../api.ts';
import { sendPicture } from '../files.ts';
import { Html } from '../html.ts';
import { affichageOf } from './affichage.ts';

const wall = new Html(readFileSync(join(import.meta.dirname, 'ecran.html'), 'utf8'));

/** Wall screens: what the pages that manage them ask, and the page that such a screen opens. */
export default api((app) => {
  /** Codes that televisions show now, under the same in capitals: who types one may make a mistake. */
  const waiting = new Map<string, string>();
  const waitingFor = (typed: string) => waiting.get(typed.trim().toUpperCase());

  const managers = app.for(droit.ecransTv);
  managers.get('/api/tv/validateUser', () => true);
  managers.get('/api/tv/installations', ({ db }) =>
    db.all('installation').map(({ id, nom }) => ({ id, nom })),
  );
  // Parents announce themselves where a board hangs at the door.
  managers.get('/api/tv/depart_prevu_active', ({ db }) => !!db.one('tableau', {}));

  managers.get('/api/tv/add', (call) => {
    const { registerId, nom, emplacement, templateId } = check(call.query, {
      registerId: 'text',
      nom: 'text',
      emplacement: 'integer?',
      templateId: 'integer?',
    });
    const register_id = waitingFor(registerId);
    if (!register_id || find(call, register_id)) return false;
    call.db.save('screen', {
      register_id,
      description: nom,
      emplacement_meteo: emplacement,
      template_id: templateId,
      active: true,
    });
    return true;
  });
  managers.get('/api/tv/transfert', (call) => {
    const { oldRegisterId, newRegisterId } = check(call.query, {
      oldRegisterId: 'text',
      newRegisterId: 'text',
    });
    const screen = call.db.one('screen', { register_id: oldRegisterId });
    const register_id = waitingFor(newRegisterId);
    if (!screen || !register_id || find(call, register_id)) return false;
    call.db.save('screen', { id: screen.id, register_id });
    return true;
  });

  // A screen on a wall signs in with its code alone, which nobody can guess.
  app.open.get('/tele', () => wall);
  app.open.get('/api/tv/affichage', (call) => {
    const { registerId, width, height } = check(call.query, {
      registerId: 'text',
      width: 'integer?',
      height: 'integer?',
    });
    const known = find(call, registerId);
    if (!known) {
      waiting.set(registerId.toUpperCase(), registerId);
      // It asks again within seconds, should others have pushed it out.
      if (waiting.size > 1000) waiting.delete(waiting.keys().next().value!);
      return { etat: 'inconnu' };
    }
    const { db, screen } = known;
    const ip = call.request.ip;
    if (screen.width !== width || screen.height !== height || screen.ip !== ip)
      db.save('screen', { id: screen.id, width, height, ip });
    return screen.active ? { etat: 'actif', ...affichageOf(db, screen) } : { etat: 'inactif' };
  });
  app.open.get('/api/tv/photo', (call) => {
    const { registerId, id } = check(call.query, { registerId: 'text', id: 'integer' });
    const { db, screen } = find(call, registerId) ?? notFound("Il n'y a pas d'image ici.");
    const photo = affichageOf(db, screen).photos.includes(id) && db.one('source_detail_image', { id });
    return sendPicture(call.reply, photo ? db.one('photo', { id: photo.photo_id })?.photo1 : null);
  });
});

/** Codes are the devices' own: no two clients have the same. */
function find({ databases }: Pick<OpenCall, 'databases'>, register_id: string) {
  for (const db of Object.values(databases)) {
    const screen = db.one('screen', { register_id });
    if (screen) return { db, screen };
  }
  return undefined;
}
