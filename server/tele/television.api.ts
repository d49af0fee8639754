import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { droit } from '#domain/entities/codes';
import { fingerprint } from '../accounts/passwords.ts';
import { api, check, notFound, type OpenCall, refuse } from '../api.ts';
import type { Db } from '../db.ts';
import { sendPicture } from '../files/sendFile.ts';
import { Html } from '../html.ts';
import { affichageOf } from './affichage.ts';

const wall = new Html(readFileSync(join(import.meta.dirname, 'ecran.html'), 'utf8'));

/** A television that nobody has added yet. */
interface Waiting {
  readonly code: string;
  readonly secret: string;
  readonly ip: string;
  /** When it last showed that it waits: it does so every few seconds, */
  readonly asked: number;
}
/** and may have lost its connection meanwhile. */
const patience = 15 * 60_000;
/** From one address: more than a house hangs up at once. */
const mostWaiting = 30;

/** Wall screens: what the pages that manage them ask, and the page that such a screen opens. */
export default api((app) => {
  /** Codes that televisions show now, under the same in capitals: who types one may make a mistake. */
  const waiting = new Map<string, Waiting>();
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
    const wanted = waitingFor(registerId);
    if (!wanted || find(call, wanted.code)) return false;
    keepSecret(call.db, wanted);
    call.db.save('screen', {
      register_id: wanted.code,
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
    const wanted = waitingFor(newRegisterId);
    if (!screen || !wanted || find(call, wanted.code)) return false;
    keepSecret(call.db, wanted);
    call.db.save('screen', { id: screen.id, register_id: wanted.code });
    return true;
  });

  // Whoever passes by reads a screen's code. It signs in with a secret of its own, which it never shows.
  app.open.get('/tele', () => wall);
  app.open.get('/api/tv/affichage', (call) => {
    const { registerId, width, height, ...given } = check(call.query, {
      registerId: 'text',
      secret: 'text?',
      width: 'integer?',
      height: 'integer?',
    });
    const known = find(call, registerId);
    const secret = given.secret ?? '';
    if (!known) {
      const first = waitingFor(registerId);
      if (first && first.secret !== secret) return { etat: 'pris' };
      const { ip } = call.request;
      const asked = Date.now();
      // One that is still asked for stays, whatever others send: who took its place would be taken in for it.
      for (const [key, one] of waiting) if (one.asked < asked - patience) waiting.delete(key);
      if (!first && [...waiting.values()].filter((one) => one.ip === ip).length >= mostWaiting)
        refuse("Trop d'écrans attendent ici d'être ajoutés. Réessayez dans un quart d'heure.");
      waiting.set(registerId.trim().toUpperCase(), { code: registerId, secret, ip, asked });
      return { etat: 'inconnu' };
    }
    const { db, screen } = known;
    if (!isItself(db, registerId, secret)) return { etat: 'pris' };
    const ip = call.request.ip;
    if (screen.width !== width || screen.height !== height || screen.ip !== ip)
      db.save('screen', { id: screen.id, width, height, ip });
    return screen.active ? { etat: 'actif', ...affichageOf(db, screen) } : { etat: 'inactif' };
  });
  app.open.get('/api/tv/photo', (call) => {
    const { registerId, secret, id } = check(call.query, {
      registerId: 'text',
      secret: 'text?',
      id: 'integer',
    });
    const { db, screen } = find(call, registerId) ?? notFound("Il n'y a pas d'image ici.");
    if (!isItself(db, registerId, secret ?? '')) notFound("Il n'y a pas d'image ici.");
    const isShown = screen.active && affichageOf(db, screen).photos.includes(id);
    const photo = isShown && db.one('source_detail_image', { id });
    return sendPicture(call.reply, photo ? db.one('photo', { id: photo.photo_id })?.photo1 : null);
  });
});

const keepSecret = (db: Db, { code, secret }: { readonly code: string; readonly secret: string }) =>
  db.raw.prepare('INSERT OR REPLACE INTO _ecran VALUES (?, ?)').run(code, fingerprint(secret));

/** Whether this is the device that was taken in. Of those from before there were secrets, the first to come. */
function isItself(db: Db, code: string, secret: string): boolean {
  const kept = db.raw.prepare('SELECT secret FROM _ecran WHERE register_id = ?').get(code);
  if (!kept) keepSecret(db, { code, secret });
  return !kept || kept['secret'] === fingerprint(secret);
}

/** Codes are the devices' own: no two clients have the same. */
function find({ databases }: Pick<OpenCall, 'databases'>, register_id: string) {
  for (const db of Object.values(databases)) {
    const screen = db.one('screen', { register_id });
    if (screen) return { db, screen };
  }
  return undefined;
}
