import assert from 'node:assert/strict';
import { mock, test } from 'node:test';
import { droit } from '#domain/entities/codes';
import { accountsOf } from './accounts.ts';
import { backend, signIn } from '../testing.ts';

/** The path of the last link mailed to an address. */
function mailedLink(email: string): string {
  const { link } = backend.outbox
    .all('email')
    .filter(({ recipient }) => recipient === email)
    .at(-1)!.content as { link: string };
  const { pathname, search } = new URL(link);
  return pathname + search;
}
const statusOf = async (call: Promise<unknown>) =>
  call.then(
    () => 200,
    ({ status }: { status: number }) => status,
  );

test("nobody but the administration removes somebody else's second factor", async () => {
  const accounts = accountsOf(backend.common);
  const email = 'direction@demo.example';
  const { id: personneId } = backend.databases.cpe.one('personne', { usager: email })!;
  accounts.setOtp(email, 'SECRET');
  for (const account of ['educatrice', 'parent']) {
    const visitor = await signIn(account);
    await assert.rejects(visitor.post('/api/account/reset_otp', { personneId }), { status: 400 }, account);
  }
  assert.equal(accounts.find(email)!.otp, 'SECRET');
  accounts.setOtp(email, null);
});

test('the owner of an address chooses its password, whoever made the account', async () => {
  const visitor = await signIn();
  const usager = 'nouvelle@courriel.example';
  backend.databases.cpe.save('personne', { nom: 'Roy', prenom: 'Anne', personne_type_id: 2, usager });
  const form = { username: usager, password: 'Inconnu1!', confirmPassword: 'Inconnu1!' };
  await visitor.post('/api/Account/Register', form);
  // The answer got lost: she tries again.
  await visitor.post('/api/Account/Register', form);
  await assert.rejects(visitor.signIn(form.username, form.password), { error: 'email_not_confirmed' });

  const link = mailedLink(form.username);
  // Programs that check e-mails open their links too.
  await visitor.get(link);
  await (await signIn('direction')).get(`/api/Account/ConfirmAuto?userName=${form.username}`);
  await assert.rejects(visitor.signIn(form.username, form.password), { error: 'invalid_grant' });
  await visitor.post(link, { password: 'Soleil1!', confirmation: 'Soleil1!' });
  await visitor.signIn(form.username, 'Soleil1!');
  assert.match(await visitor.get<string>(link), /n&#39;est plus valide/);
  await assert.rejects(visitor.post('/api/Account/Register', form), { status: 400 });
});

test('a new password ends every session of the account', async () => {
  const visitor = await signIn('parent');
  assert.equal(await visitor.get('/api/Account/SendResetPassword?userName=parent%2540demo.example'), 1);
  const link = mailedLink('parent@demo.example');
  await visitor.get('/api/Account/SendResetPassword?userName=parent%2540demo.example');
  const other = mailedLink('parent@demo.example');
  assert.match(await visitor.post(link, { password: 'court', confirmation: 'court' }), /au moins 8/);
  await visitor.post(link, { password: 'Soleil2!', confirmation: 'Soleil2!' });
  await assert.rejects(visitor.get('/api/Account/Roles'), { status: 401 });
  await assert.rejects(visitor.signIn('parent@demo.example', 'demo'), { error: 'invalid_grant' });
  await visitor.signIn('parent@demo.example', 'Soleil2!');
  assert.match(
    await visitor.get<string>(other),
    /n&#39;est plus valide/,
    'nor do older letters work any more',
  );
});

test('no letter revives a deleted account', async () => {
  const visitor = await signIn('rsg');
  await visitor.get('/api/Account/SendResetPassword?userName=rsg@demo.example');
  await visitor.get('/api/Account/delete');
  const form = { password: 'Soleil3!', confirmation: 'Soleil3!' };
  assert.match(await visitor.post(mailedLink('rsg@demo.example'), form), /n&#39;est plus valide/);
  await assert.rejects(visitor.signIn('rsg@demo.example', 'Soleil3!'), { error: 'invalid_grant' });
});

test("strangers fill nobody's mailbox", async () => {
  const visitor = await signIn();
  const ask = () => statusOf(visitor.get('/api/Account/SendResetPassword?userName=bureau@demo.example'));
  const answers = await Promise.all(Array.from({ length: 20 }, ask));
  assert.equal(answers.filter((status) => status === 200).length, 5);
});

test('a letter leads here, whatever address its request was sent to', async () => {
  const url = '/api/Account/SendResetPassword?userName=ecole@demo.example';
  await backend.app.inject({ url, headers: { host: 'ailleurs.example' } });
  const { link } = backend.outbox.all('email').at(-1)!.content as { link: string };
  assert.equal(new URL(link).hostname, 'localhost');
});

test('nobody removes the second factor of an address that she has written into her own file', async () => {
  const educator = await signIn('educatrice');
  const { personneId } = await educator.get<{ personneId: string }>('/api/Account/userOption');
  const { cpe } = backend.databases;
  const { email_work } = cpe.save('personne', { id: personneId, email_work: 'direction@demo.example' });
  const accounts = accountsOf(backend.common);
  accounts.save(email_work!, { otp: 'SECRET' });
  await educator.post('/api/account/reset_otp', { personneId });
  assert.equal(accounts.find(email_work!)!.otp, 'SECRET');
  accounts.save(email_work!, { otp: null });
  cpe.save('personne', { id: personneId, email_work: null });
});

test('signing out ends one sign-in, or all of them', async () => {
  const [phone, tablet, office] = await Promise.all([1, 2, 3].map(() => signIn('educatrice')));
  const states = () =>
    Promise.all([phone!, tablet!, office!].map((device) => statusOf(device.get('/api/Account/Roles'))));
  await phone!.post('/api/Account/Logout');
  assert.deepEqual(await states(), [401, 200, 200]);
  // Whoever finds its token later ends nothing by it.
  await phone!.post('/api/Account/Logout?everywhere=true');
  assert.deepEqual(await states(), [401, 200, 200]);
  mock.timers.enable({ apis: ['Date'], now: Date.now() + 2 * 3600_000 });
  await assert.rejects(tablet!.post('/api/Account/Logout?everywhere=true'), { status: 401 });
  await tablet!.post('/api/Account/Logout');
  mock.timers.reset();
  assert.deepEqual(await states(), [401, 401, 200]);
  await signIn('educatrice');
  await office!.post('/api/Account/Logout?everywhere=true');
  assert.deepEqual(accountsOf(backend.common).signInsOf('educatrice@demo.example'), []);
});

test('the chosen installation stays chosen, and another client keeps its own', async () => {
  const director = await signIn('direction');
  const [, second] = await director.get<{ id: number; name: string }[]>('/api/Account/Installations');
  for (const id of [second!.id, -1]) await director.get(`/api/Account/setInstallation?installationId=${id}`);
  const { nom } = await (await signIn('direction')).get<{ nom: string }>('/api/Account/userOption');
  assert.equal(nom, second!.name);
  await assert.rejects(director.get('/api/Account/setInstallation?installationId=999'), { status: 400 });
});

test('only administrators look after accounts', async () => {
  const educator = await signIn('educatrice');
  const director = await signIn('direction');
  for (const path of [
    'Users',
    'RegisterAuto?userName=parent@demo.example',
    'ConfirmAuto?userName=parent@demo.example',
  ]) {
    assert.equal(await statusOf(educator.get(`/api/Account/${path}`)), 400, path);
    assert.equal(await statusOf(director.get(`/api/Account/${path}`)), 200, path);
  }
  assert.equal(await statusOf(director.get('/api/Account/ConfirmAuto?userName=ecole@demo.example')), 400);
});

test('an account that is asked for a second time stays open', async () => {
  const director = await signIn('direction');
  await director.get('/api/Account/RegisterAuto?userName=educatrice@demo.example');
  await signIn('educatrice');
});

test('a photo address opens with the key alone, until its owner has left', async () => {
  const educator = await signIn('multi');
  const { personneId } = await educator.get<{ personneId: string }>('/api/Account/userOption');
  const photo = `/api/Photo/getPhoto?personneId=${personneId}&key=${educator.key}&rd=1`;
  const open = (url: string) => backend.app.inject({ url }).then(({ statusCode }) => statusCode);
  assert.equal(await open(photo), 200);
  assert.equal(await open(`/api/Account/Roles?key=${educator.key}`), 401);
  const { cpe } = backend.databases;
  cpe.save('personne', { id: personneId, statut: 220 });
  assert.equal(await open(photo), 401);
  cpe.save('personne', { id: personneId, statut: 208 });
  await educator.post('/api/Account/Logout');
  assert.equal(await open(photo), 401);
});

test('the last administrator keeps her role until somebody else has it', async () => {
  const { cpe } = backend.databases;
  const direction = await signIn('direction');
  const personne_id = cpe.one('personne', { usager: 'direction@demo.example' })!.id!;
  const role = { personne_id, role_id: droit.administration };
  await assert.rejects(direction.save(['role_personne', 'Deleted', role]), { status: 403 });
  await assert.rejects(direction.save(['personne', 'Modified', { id: personne_id, statut: 220 }]), {
    status: 403,
  });
  const other = cpe.one('personne', { usager: 'educatrice@demo.example' })!.id!;
  await direction.save(
    ['role_personne', 'Deleted', role],
    ['role_personne', 'Added', { ...role, personne_id: other }],
  );
  assert.ok(!cpe.one('role_personne', role));
});
