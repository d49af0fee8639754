import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { droit } from '#domain/entities/codes';
import { createBackend } from '../backend.ts';
import { backend, hire, signIn } from '../testing.ts';
import { signIn as enter } from '../visitor.ts';

test('a parent declares once, at an address that nobody can guess', async () => {
  const db = backend.databases.ecole;
  const enfant = db.one('personne', { personne_type_id: -1, statut: 208 })!;
  // Parents may be called in an emergency too.
  for (const lien of db.all('personne_lien', { personne_id: enfant.id }))
    db.save('personne_lien', { ...lien, contact_urgence: true });
  const ecole = await signIn('ecole');
  assert.equal(await ecole.get('/api/presence/show_questionnaire'), true);
  const [parent] = await ecole.get<{ id: string; description: string }[]>(
    `/api/presence/parents?enfantId=${enfant.id}`,
  );
  const address = await ecole.get<string>(
    `/api/presence/questionnaire?enfantId=${enfant.id}&personneId=${parent!.id}`,
  );
  const form = new URL(address).pathname;
  const stranger = await signIn();
  assert.match(await stranger.get(form), new RegExp(enfant.nom!));
  await stranger.post(form, { temperature: 'true' });
  await assert.rejects(stranger.post(form, {}), { status: 400 });
  const [row, ...others] = db.all('covid_questionnaire', { personne_id: enfant.id });
  assert.deepEqual(
    [row?.temperature, row?.symptome, row?.question_10, row?.personne_formulaire_id, others.length],
    [true, false, false, parent!.id, 0],
  );
});

test('who has no more than her own arrivals declares for herself, and reads that it is done', async () => {
  const { id, visitor } = await hire([droit.presencesEmployes]);
  const form = (who: string) =>
    visitor.get<string>(`/api/presence/questionnaire?enfantId=${who}&personneId=${id}`);
  await (await signIn()).post(new URL(await form(id)).pathname, {});
  const done = await visitor.get<object[]>('/breeze/Breeze/covid_questionnaire');
  assert.equal(done.length, 1);
  const child = backend.databases.cpe.one('personne', { personne_type_id: -1 })!.id!;
  await assert.rejects(form(child), { status: 400 });
});

test('an employee declares for herself, also when the server was started anew meanwhile', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tolvanex-'));
  const data = join(folder, 'demo.sqlite');
  const first = await createBackend({ data });
  const { id } = first.databases.ecole.one('personne', { personne_type_id: 2, statut: 208 })!;
  const ecole = await enter(first, 'ecole');
  const address = await ecole.get<string>(`/api/presence/questionnaire?enfantId=${id}&personneId=${id}`);
  await first.close();
  const second = await createBackend({ data });
  const stranger = await enter(second);
  await stranger.post(new URL(address).pathname, { symptome: 'true' });
  const row = second.databases.ecole.one('covid_questionnaire', { personne_id: id });
  assert.deepEqual([row?.symptome, row?.personne_formulaire_id], [true, id]);
  await second.close();
  rmSync(folder, { recursive: true });
});
