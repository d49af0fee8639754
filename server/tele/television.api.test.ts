import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';
import { affichageOf } from './affichage.ts';

test('a screen is taken in, or replaced, by a code that a television shows, however it is typed', async () => {
  const direction = await signIn('direction');
  const wall = await signIn();
  const show = async (code: string) =>
    (await wall.get<{ etat: string }>(`/api/tv/affichage?registerId=${code}`)).etat;
  const add = (code: string) => direction.get(`/api/tv/add?registerId=${code}&nom=Hall`);

  assert.equal(await add('K7Q2'), false);
  assert.equal(await show('K7Q2'), 'inconnu');
  assert.equal(await add('k7q2'), true);
  assert.equal(await show('K7Q2'), 'actif');
  assert.equal(await add('K7Q2'), false);

  const replace = () => direction.get('/api/tv/transfert?oldRegisterId=K7Q2&newRegisterId=m3x9');
  assert.equal(await replace(), false);
  await show('M3X9');
  assert.equal(await replace(), true);
  assert.deepEqual([await show('M3X9'), await show('K7Q2')], ['actif', 'inconnu']);
  // Another house would take it over.
  const taken = direction.save(['screen', 'Added', { id: -1, register_id: 'M3X9', active: true }]);
  await assert.rejects(taken, { status: 403 });
  assert.equal(backend.databases.cpe.all('screen', { description: 'Hall' }).length, 1);
});

test('whoever reads the code on the wall learns nothing by it, before and after the screen is taken in', async () => {
  const direction = await signIn('direction');
  const anybody = await signIn();
  const show = async (secret: string) =>
    (await anybody.get<{ etat: string }>(`/api/tv/affichage?registerId=H4LL&secret=${secret}`)).etat;
  assert.equal(await show('mur'), 'inconnu');
  assert.equal(await show('passant'), 'pris');
  await direction.get('/api/tv/add?registerId=H4LL&nom=Entrée');
  assert.deepEqual([await show('passant'), await show(''), await show('mur')], ['pris', 'pris', 'actif']);
  const photo = anybody.get('/api/tv/photo?registerId=H4LL&secret=passant&id=1');
  await assert.rejects(photo, { status: 400 });
});

test('whoever sends codes by the thousand takes the place of no screen that waits, and keeps others out for a while alone', async (t) => {
  const anybody = await signIn();
  const show = async (code: string, secret: string) =>
    (await anybody.get<{ etat: string }>(`/api/tv/affichage?registerId=${code}&secret=${secret}`)).etat;
  t.mock.timers.enable({ apis: ['Date'], now: Date.now() });
  await show('N0UV', 'mur');
  const sent = Array.from({ length: 1001 }, (_, n) => show(`X${n}`, 'passant'));
  const refused = (await Promise.allSettled(sent)).filter(({ status }) => status === 'rejected');
  assert.ok(refused.length > 950);
  assert.deepEqual([await show('N0UV', 'passant'), await show('N0UV', 'mur')], ['pris', 'inconnu']);
  t.mock.timers.tick(16 * 60_000);
  assert.equal(await show('PL4C', 'mur'), 'inconnu');
});

test('a photo that no screen shows any more is kept nowhere', async () => {
  const db = backend.databases.cpe;
  const add = () => {
    const [photo, photo1] = [db.save('photo', { photo1: 'AA==' }), db.save('photo', { photo1: 'AA==' })];
    return { photo_id: photo.id, photo1_id: photo1.id };
  };
  const serie = db.save('source_detail', {});
  const [first, second] = [add(), add()].map((photos) =>
    db.save('source_detail_image', { source_detail_id: serie.id, ...photos }),
  );
  const left = () =>
    db.all('photo', { id: [first, second].flatMap((row) => [row!.photo_id, row!.photo1_id]) });
  db.remove('source_detail_image', { id: first!.id });
  assert.deepEqual(
    left().map(({ id }) => id),
    [second!.photo_id, second!.photo1_id],
  );
  db.remove('source_detail', { id: serie.id });
  assert.deepEqual(left(), []);
});

test('a screen that is switched off gets no photo any more', async () => {
  const db = backend.databases.cpe;
  const screen = db.all('screen').find((one) => one.active && affichageOf(db, one).photos.length)!;
  const [id] = affichageOf(db, screen).photos;
  const wall = await signIn();
  const photo = () => wall.file(`/api/tv/photo?registerId=${screen.register_id}&id=${id}`);
  assert.ok((await photo()).content.length);
  db.save('screen', { id: screen.id, active: false });
  await assert.rejects(photo(), { status: 400 });
});
