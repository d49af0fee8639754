/*
 * Tests the linked applications, the pick-up app and the import of files from the accounting
 * software against one backend. Changes are made directly in the `cpe` database or through
 * requests signed in as `direction`, and the outbox and the log show what came of them. Database
 * and outbox are shared by the tests, so parcels and emails are counted from where a test begins,
 * not from zero.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';
import { lier } from './liens.ts';
import { importerDossiers } from './logicielComptable.ts';

const { cpe } = backend.databases;
const direction = await signIn('direction');

test('a changed child leaves for the linked application, which refuses a file without a birth date', async () => {
  const lea = cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
  const log = () =>
    direction.get<{ id: number; nom: string; statut: string; error: boolean }[]>('/api/sdi/sdi?id=2');
  const parcels = () =>
    backend.outbox.all('partner').filter(({ recipient }) => recipient === 'Norvise').length;
  const before = parcels();
  // The note is not part of what is sent, but any saving of a child sends her whole file.
  cpe.save('personne', { id: lea.id, note: 'Aime les chats' });
  // The log lists the newest entry first, so the first element is the one just written.
  const [sent] = await log();
  assert.deepEqual([sent!.nom, sent!.error, parcels() - before], ['Tremblay Léa', false, 1]);
  assert.match(await direction.get<string>(`/api/sdi/data?id=${sent!.id}`), /"prenom":"Léa"/);

  const parent = { nom: 'Roy', personne_type_id: 1, usager: 'roy@essai.example' };
  // The new parent alone sends nothing; the link to Léa sends her file once, with the address as
  // first written.
  const { id: roy } = cpe.atomic(() => {
    const added = cpe.save('personne', parent);
    cpe.save('personne_lien', { personne_id: lea.id, personne_liee_id: added.id, type: -108 });
    return added;
  });
  cpe.save('personne', { id: roy, usager: 'corrige@essai.example' });
  const addresses = backend.outbox
    .all('partner')
    .slice(-2)
    .map(({ content }) => (content as { parents: (typeof parent & { courriel: string })[] }).parents)
    .map((parents) => parents.find(({ nom }) => nom === parent.nom)?.courriel);
  // Three parcels since the start: one for the note, one for the new link, one for the corrected
  // address.
  assert.deepEqual([addresses, parcels() - before], [[parent.usager, 'corrige@essai.example'], 3]);

  // A refused file is logged with its reason but does not go out, so the count stays at 3.
  cpe.save('personne', { id: lea.id, date_naissance: null });
  const [refused] = await log();
  assert.deepEqual([refused!.statut, parcels() - before], ['Refusé', 3]);
  assert.match(await direction.get(`/api/sdi/status?id=${refused!.id}&destId=2`), /naissance/);

  await direction.get('/api/sdi/deactivate?type=norvise');
  cpe.save('personne', { id: lea.id, date_naissance: lea.date_naissance });
  // With the link gone, the saving above writes no log entry either: the newest one is still the
  // refusal.
  assert.equal((await log())[0]!.id, refused!.id);
  assert.deepEqual(await direction.get('/api/sdi/destinations'), []);
});

test('an installation links its own account of the pick-up app, with the right password', async () => {
  const installationId = cpe.all('installation')[0]!.id!;
  const isActive = () => direction.get(`/api/presence/hophop?installationId=${installationId}`);
  const activate = (password: string) =>
    direction.post<{ active: boolean }>('/api/presence/hophopglobalactivate', {
      installationId,
      password,
      email: 'erables@hophop.example',
    });
  assert.deepEqual([(await activate('faux')).active, await isActive()], [false, false]);
  assert.deepEqual([(await activate('demo')).active, await isActive()], [true, true]);
  const create = { email: 'erables', installation: 'Les Érables', installationId };
  const { created } = await direction.post<{ created: boolean }>('/api/presence/hophopcreateaccount', create);
  assert.equal(created, false);

  // Gives the recipients of this one call, by cutting off the emails that were there before it.
  const invited = async () => {
    const before = backend.outbox.all('email').length;
    await direction.get(`/api/presence/hophopinvite?installationId=${installationId}`);
    return backend.outbox
      .all('email')
      .slice(before)
      .map(({ recipient }) => recipient);
  };
  const [first, ...others] = await invited();
  // Once the first parent declines emails, a second round must reach exactly the others, in the
  // same order.
  cpe.save('personne', { id: cpe.one('personne', { usager: first })!.id, email_actif: 0 });
  assert.deepEqual(await invited(), others);

  await direction.get(`/api/presence/hophopglobaldeactivate?installationId=${installationId}`);
  assert.equal(await isActive(), false);
});

test('who comes from the accounting software has what her timesheet needs', () => {
  lier(cpe, 'comptable', {});
  importerDossiers(cpe, 'employe');
  const { id: personne_id } = cpe.one('personne', { nom: 'Lacasse', prenom: 'Mireille' })!;
  for (const type of ['educatrice_fonction', 'educatrice_installation'] as const)
    assert.equal(cpe.all(type, { personne_id }).length, 1, type);
});

test('what is written in a file here stays until it changes in the accounting software', () => {
  lier(cpe, 'comptable', {});
  const sent = { import_key: '7001', nom: 'Roy', prenom: 'Zoé', telephone3: '819 555-0100' };
  // This person is here before the first import, under a name that differs from the one the
  // software sends.
  const known = { import_key: '7002', nom: 'Côté-Roy', prenom: 'Ève', personne_type_id: 2 };
  cpe.save('personne', { id: 'eve', ...known });
  const importer = (telephone3 = sent.telephone3) =>
    importerDossiers(cpe, 'employe', [
      { ...sent, telephone3 },
      { import_key: '7002', nom: 'Côté', prenom: 'Ève', telephone3 },
    ]);
  const file = (import_key: string) => {
    const { nom, note, telephone3 } = cpe.one('personne', { import_key })!;
    return [nom, note, telephone3];
  };
  importer();
  cpe.save('personne', {
    id: cpe.one('personne', { import_key: '7001' })!.id,
    nom: 'Roy-Lavoie',
    note: 'Ici',
  });
  importer();
  // The software sent « Roy » both times, so the name changed here in between is kept.
  assert.deepEqual(file('7001'), ['Roy-Lavoie', 'Ici', sent.telephone3]);
  importer('819 555-0199');
  // Now the telephone differs from the last import and is taken over; the name, still « Roy » over
  // there, is left alone.
  assert.deepEqual(file('7001'), ['Roy-Lavoie', 'Ici', '819 555-0199']);
  // For a file that was here first, the name also stays, while the telephone that was blank comes
  // from the import.
  assert.deepEqual(file('7002'), ['Côté-Roy', null, '819 555-0199']);
});
