import assert from 'node:assert/strict';
import { test } from 'node:test';
import { weekdays } from '#domain/rules/cycle';
import { synchroniserPorte } from '../portes/controleur.ts';
import { childrenAtDoor } from './parentsPorte.ts';
import { backend, signIn } from '../testing.ts';
import { day } from '../time.ts';

const parent = await signIn();
const everyDay = Object.fromEntries(weekdays.map((jour) => [jour, true]));

test('a badge at the door brings a child in, and out again', async () => {
  const { cpe } = backend.databases;
  const lea = cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
  const isInside = () => childrenAtDoor(cpe).inside.some(({ id }) => id === lea.id);
  const badge = { scene: 'badge', enfant: lea.id };
  await parent.post('/demo/parents', badge);
  assert.equal(isInside(), true);
  // A departure closes the stay only when it is later than the arrival.
  cpe.save('presence_debuts', {
    id: cpe.one('presence_debuts', { personne_id: lea.id, date: day() })!.id,
    debut: day(),
  });
  await parent.post('/demo/parents', badge);
  assert.equal(isInside(), false);
});

test('a parent who announces herself makes a new notice of the day', async () => {
  const { cpe } = backend.databases;
  const { message } = await parent.post<{ message: string }>('/demo/parents', { scene: 'arrivee' });
  assert.match(message, /annonce son arrivée/);
  const notices = cpe.all('presence_arrivee_depart');
  assert.deepEqual(
    notices.map((notice) => notice.presence_arrivee_depart_status_id),
    [1],
  );
  await assert.rejects(parent.post('/demo/parents', { scene: 'danse' }), { status: 400 });
});

test('a badge that is held to a door opens it or not, and its passage stands in the history', async () => {
  const { cpe } = backend.databases;
  const { id: porte } = cpe.save('tableau', { type: 2, description: 'Atelier' });
  const [known, unknown] = ['660011', '660022'].map((code) => {
    const { id: puce_id } = cpe.save('puce', { code, type_puce: 2 });
    cpe.save('personne', { nom: 'Aubé', prenom: code, personne_type_id: 2, statut: 208, puce_id });
    return { code, puce_id };
  });
  const always = { ...everyDay, debut: '2000-01-01T00:00:00', fin: '2000-01-01T23:59:00' };
  const { id: horaire_installation_id } = cpe.save('horaire_installation', { ...always, tableau_id: porte });
  cpe.save('horaire_installation_puce', { horaire_installation_id, puce_id: known!.puce_id });
  synchroniserPorte(cpe, porte!);
  const { payload } = await backend.app.inject('/demo/parents');
  for (const { code } of [known!, unknown!])
    assert.match(payload, new RegExp(`value="${code}">${code} Aubé`));
  const hold = (puce: string) =>
    parent.post<{ message: string }>('/demo/parents', { scene: 'porte', porte, puce });
  assert.match((await hold(known!.code)).message, /^Atelier\u00a0: la porte ouvre/);
  assert.match((await hold(unknown!.code)).message, /reste fermée/);
  assert.deepEqual(
    cpe.all('acces_porte', { tableau_id: porte }).map(({ accepte }) => accepte),
    [true, false],
  );
});
