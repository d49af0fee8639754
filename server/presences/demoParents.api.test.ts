import assert from 'node:assert/strict';
import { test } from 'node:test';
import { childrenAtDoor } from './parentsPorte.ts';
import { backend, signIn } from '../testing.ts';
import { day } from '../time.ts';

const parent = await signIn();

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
