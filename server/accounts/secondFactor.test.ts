import assert from 'node:assert/strict';
import { afterEach, mock, test } from 'node:test';
import { backend, signIn } from '../testing.ts';
import { application, devicesOf } from './devices.ts';
import { accountsOf } from './accounts.ts';
import { codeAt, isCodeValid } from './totp.ts';
import { forgetGuesses } from './tries.ts';

const { cpe } = backend.databases;
const devices = devicesOf(backend.common);
const direction = await signIn('direction');
const educator = 'educatrice@demo.example';
const director = 'direction@demo.example';

/** Somebody at a device of her own. */
async function enter(username: string, more?: Record<string, string>) {
  const visitor = await signIn();
  await visitor.signIn(username, 'demo', { device_id: 'tablette', ...more });
  return visitor;
}

const places = () => devices.places('cpe', '') as unknown as { id: number }[];
const enforce = () => devices.enforce('cpe', application, true);
const enrolled = async (username: string, device_id = 'tablette'): Promise<string> => {
  const refusal = await enter(username, { device_id }).catch((error: { error_description: string }) => error);
  return (refusal as { error_description: string }).error_description.split(';')[0]!;
};

afterEach(() => {
  devices.enforce('cpe', application, false);
  for (const { id } of places()) devices.allowPlace('cpe', id, false);
  for (const email of [educator, director]) forgetGuesses(backend.common, email);
  for (const { id } of cpe.all('client_option', { option_id: 69 })) cpe.remove('client_option', { id });
});

test('codes are those of RFC 6238, and a neighbouring half-minute counts', () => {
  const secret = 'GEZDGNBVGY3TQOJQGEZDGNBVGY3TQOJQ';
  assert.equal(codeAt(secret, 59_000), '287082');
  assert.equal(codeAt(secret, 1111111109_000), '081804');
  assert.ok(isCodeValid(secret, '287 082', 65_000));
  assert.ok(!isCodeValid(secret, '287082', 95_000));
});

test('a client that asks its educators for a code gets them enrolled, then asks every time', async () => {
  cpe.save('client_option', { client_id: 1, option_id: 69, value: 'true' });
  const refusal = await enter(educator).catch((error: { error: string; error_description: string }) => error);
  assert.equal('error' in refusal && refusal.error, 'otp_reset_required');
  const secret = await enrolled(educator);
  assert.match((refusal as { error_description: string }).error_description, /;otpauth:\/\/totp\//);

  await assert.rejects(enter(educator, { otpCode: '000000' }), { error: 'otp_error' });
  const otpCode = codeAt(secret, Date.now());
  await enter(educator, { otpCode });
  await assert.rejects(enter(educator), { error: 'otp_required' });
  await assert.rejects(enter(educator, { otpCode }), { error: 'otp_error' }, 'a code works once');

  const { id: personneId } = cpe.one('personne', { usager: educator })!;
  assert.equal(await direction.post('/api/account/reset_otp', { personneId, all: 1 }), true);
  await assert.rejects(enter(educator), { error: 'otp_reset_required' });
});

test('who has seen a secret on another device makes no code of the owner', async () => {
  const option = cpe.save('client_option', { client_id: 1, option_id: 69, value: 'true' });
  const email = 'multi@demo.example';
  const stolen = await enrolled(email, 'voleur');
  const secret = await enrolled(email, 'téléphone');
  assert.equal(await enrolled(email, 'téléphone'), secret, 'after a slip she need not scan it once more');
  await enter(email, { device_id: 'téléphone', otpCode: codeAt(secret, Date.now()) });
  const otpCode = codeAt(stolen, Date.now());
  await assert.rejects(enter(email, { device_id: 'voleur', otpCode }), { error: 'otp_error' });
  accountsOf(backend.common).setOtp(email, null);
  cpe.remove('client_option', { id: option.id });
});

test('forty codes at once are forty guesses', async () => {
  cpe.save('client_option', { client_id: 1, option_id: 69, value: 'true' });
  const secret = await enrolled(educator, 'voleur');
  const right = codeAt(secret, Date.now());
  const codes = Array.from({ length: 40 }, (_, n) => (n === 39 ? right : String(n).padStart(6, '0')));
  const answers = await Promise.allSettled(
    codes.map((otpCode) => enter(educator, { otpCode, device_id: 'voleur' })),
  );
  assert.ok(answers.every(({ status }) => status === 'rejected'));
});

test('who knows the password guesses no code one by one: of an application', async () => {
  cpe.save('client_option', { client_id: 1, option_id: 69, value: 'true' });
  const secret = await enrolled(educator, 'voleur');
  const guess = (otpCode: string) => enter(educator, { otpCode, device_id: 'voleur' });
  for (let tries = 0; tries < 10; tries++) await assert.rejects(guess('000000'), { error: 'otp_error' });
  await assert.rejects(guess(codeAt(secret, Date.now())), { error: 'email_blocked' });
});

test('who knows the password guesses no code one by one: by SMS', async () => {
  enforce();
  const guess = (code: string) => enter(`${director};${code}`, { device_id: 'voleur' });
  await assert.rejects(guess('SMS'), { error: 'no_user_allows_from_this_ip_code' });
  const code = /\d{6}/.exec(String(backend.outbox.all('sms').at(-1)!.content))![0];
  for (let tries = 0; tries < 10; tries++) await assert.rejects(guess('000000'), { error: 'otp_error' });
  await assert.rejects(guess(code), { error: 'email_blocked' });
});

test('with advanced security a new device waits for the administration, or for a code by SMS', async () => {
  enforce();
  const refusal = { error: 'no_user_allows_from_this_ip_code_push' };
  await assert.rejects(enter(educator, { device_id: 'autre' }), refusal);
  await assert.rejects(enter(`${educator};SMS`, { device_id: 'autre' }), refusal);

  type Request = { device_id: number; code: string; email: string };
  const waiting = await direction.get<Request[]>('/api/security/ip_client_email_device_code?app=Tolvanex');
  const request = waiting.find(({ email }) => email === educator);
  const answer = { id: request!.device_id, code: 'faux', allowed: true };
  assert.ok('error' in (await direction.post<object>('/api/security/authorizeClientEmailDevice', answer)));
  await direction.post('/api/security/authorizeClientEmailDevice', { ...answer, code: request!.code });
  await enter(educator, { device_id: 'autre' });

  await assert.rejects(enter(`${director};SMS`, { device_id: 'neuf' }), {
    error: 'no_user_allows_from_this_ip_code',
  });
  const code = /\d{6}/.exec(String(backend.outbox.all('sms').at(-1)!.content))![0];
  const { id } = backend.common.prepare("SELECT id FROM device WHERE device_id = 'neuf'").get()!;
  const guessed = await direction.get(`/compte/mot-de-passe?code=sms/${director}/${id}/${code}`);
  assert.match(String(guessed), /n&#39;est plus valide/, 'six digits choose no new password');
  await enter(`${director};${code}`, { device_id: 'neuf' });
});

test('the only administrator of a house gets in on a new device without a phone, by a letter', async () => {
  const personne = cpe.one('personne', { usager: director })!;
  cpe.save('personne', { id: personne.id, telephone3: null });
  enforce();
  const letters = () => backend.outbox.all('email').filter(({ recipient }) => recipient === director);
  const refused = (device_id: string) => assert.rejects(enter(director, { device_id }));
  const colleague = { personne_id: cpe.one('personne', { usager: educator })!.id, role_id: 1 };
  cpe.save('role_personne', colleague);
  await refused('accompagnée');
  assert.equal(letters().length, 0, 'a colleague approves it');
  accountsOf(backend.common).save(educator, { active: 0 });
  await refused('accompagnée');
  assert.equal(letters().length, 1, 'one who has not confirmed her account approves nothing');
  accountsOf(backend.common).save(educator, { active: 1 });
  cpe.remove('role_personne', colleague);
  // Whoever knows her address alone asks for letters until no more leave, and keeps this one from nobody.
  for (let n = 0; n < 5; n++) await direction.get(`/api/Account/SendResetPassword?userName=${director}`);
  await refused('seule');
  const { link } = letters().at(-1)!.content as { link: string };
  const { pathname, search } = new URL(link);
  assert.match(String(await direction.get(pathname + search)), /Autoriser/);
  mock.timers.enable({ apis: ['Date'], now: Date.now() + 121 * 60_000 });
  const late = await (await signIn()).get<string>(pathname + search);
  mock.timers.reset();
  assert.match(late, /plus valide/, 'nor does it lie in a mailbox for good');
  await refused('seule');
  await direction.post(pathname + search);
  await enter(director, { device_id: 'seule' });
  assert.match(String(await direction.get(pathname + search)), /plus valide/, 'it works once');
  cpe.save('personne', personne);
});

test('a code of an authenticator approves no device', async () => {
  const option = cpe.save('client_option', { client_id: 1, option_id: 68, value: 'true' });
  enforce();
  const next = Number(backend.common.prepare('SELECT max(id) last FROM device').get()!['last']) + 1;
  const device_id = String(next);
  const secret = await enrolled(director, device_id);
  await assert.rejects(enter(`${director};otp`, { device_id, otpCode: codeAt(secret, Date.now()) }), {
    error: 'otp_error',
  });
  await assert.rejects(enter(`${director};otp`, { device_id }), { error: 'otp_error' });
  cpe.remove('client_option', { id: option.id });
});

/** The phones that are told of the next refused sign-in. */
async function told(device_id: string): Promise<string[]> {
  await assert.rejects(enter(educator, { device_id }));
  return (backend.outbox.all('push').at(-1)!.content as { phones: string[] }).phones;
}

const register = (registrationId: string, deviceId: string) =>
  `/api/PushNotification/register?registrationId=${registrationId}&deviceId=${deviceId}&provider=ios`;

test('sign-ins are approved on phones on which an administrator of today is signed in', async () => {
  const phones = await Promise.all(
    ['un', 'deux', 'trois'].map(async (device_id) => {
      const phone = await enter(director, { device_id });
      await phone.get(register(`téléphone-${device_id}`, device_id));
      return phone;
    }),
  );
  const former = await enter(educator);
  enforce();
  assert.deepEqual((await told('a')).sort(), ['téléphone-deux', 'téléphone-trois', 'téléphone-un']);
  await phones[0]!.post('/api/Account/Logout');
  await block(director, 'deux');
  assert.deepEqual(await told('b'), ['téléphone-trois']);

  const unregister = '/api/PushNotification/unregister?registrationId=téléphone-trois';
  await former.get(unregister);
  assert.deepEqual(await told('c'), ['téléphone-trois'], 'its former user has no say any more');
  await (await signIn()).get(unregister);
  assert.deepEqual(await told('d'), [], 'signed out without a network, it comes back without a session');
});

/** As the administration does it: the device at the place from which it came. */
async function block(email: string, device_id: string, allowed = false): Promise<void> {
  const { id } = backend.common
    .prepare(
      `SELECT d.id FROM device d JOIN place p ON p.id = d.place_id WHERE email = ? AND device_id = ? AND client = 'cpe'`,
    )
    .get(email, device_id)!;
  await direction.post('/api/security/updateClientEmailDevice', {
    ids: [id],
    allowed,
    current_device_id: 'x',
  });
}

test('a blocked device is out at once, in the messaging too, and no place lets it in again by itself', async () => {
  enforce();
  const ids = places().map(({ id }) => id);
  await direction.post('/api/security/updateClient', { ids, allowed: true });
  accountsOf(backend.common).signOutEverywhere(educator);
  const phone = await enter(educator, { device_id: 'perdu' });
  const picture = { url: `/api/Photo/getPhoto?personneId=x&key=${phone.key}` };
  const isOut = async () => (await backend.app.inject(picture)).statusCode === 401;
  assert.equal(await isOut(), false);
  const user = await phone.post<string>('/api/chat/activate');
  const signature = await phone.get<string>('/api/chat/signature');
  const read = () => phone.post('/api/chatService/conversations', { user, signature });
  await read();

  await block(educator, 'perdu');
  await assert.rejects(phone.get('/api/Account/Roles'), { status: 401 });
  await assert.rejects(read(), { status: 403 });
  assert.ok(await isOut(), 'nor do the addresses of pictures open any more');
  await assert.rejects(enter(educator, { device_id: 'perdu' }), {
    error: 'no_user_allows_from_this_ip_code_push',
  });
  await enter(educator, { device_id: 'nouveau' });
  await block(educator, 'perdu', true);
  await enter(educator, { device_id: 'perdu' });
});

test('where one service has not approved a device yet, the others open', async () => {
  enforce();
  const multi = await enter('multi@demo.example', { device_id: 'neuf' });
  type Profile = { Key: string; ClientId: number; Locked: boolean };
  const profiles = () => multi.get<Profile[]>('/api/Account/Modules');
  const locked = async () =>
    (await profiles()).filter(({ Locked }) => Locked).map(({ ClientId }) => ClientId);
  assert.deepEqual(await locked(), [1, 3]);
  await assert.rejects(
    multi.get('/api/Account/Roles'),
    { status: 401 },
    'her first profile is the locked one',
  );
  await block('multi@demo.example', 'neuf', true);
  assert.deepEqual(await locked(), [3]);
  await multi.get('/api/Account/Roles');
});

test('who asks for approvals stays in, on a device that still waited or has opened another house alone', async () => {
  const asked = { enforced: true, app: application };
  enforce();
  await assert.rejects(enter(director, { device_id: 'attend' }));
  devices.enforce('cpe', application, false);
  const waiting = await enter(director, { device_id: 'attend' });
  await waiting.post('/api/security/upd_ip_client_enforced', asked);
  assert.equal(await waiting.get('/api/security/ip_client_enforced'), true);
  devices.enforce('cpe', application, false);

  const usager = 'ecole@demo.example';
  await enter(usager);
  const signedIn = String(accountsOf(backend.common).signInsOf(usager).at(-1));
  enforce();
  assert.ok(!devices.letsIn(signedIn, 'cpe'));
  devices.letIn(signedIn, 'cpe', 'Anne Roy');
  assert.ok(devices.letsIn(signedIn, 'cpe'));
});

test('an administrator with other houses may approve her device by SMS, or work elsewhere meanwhile', async () => {
  const usager = 'bureau@demo.example';
  const person = { nom: 'Roy', prenom: 'Anne', personne_type_id: 3, statut: 208, telephone3: '4185550100' };
  const { id: personne_id } = cpe.save('personne', { ...person, usager });
  cpe.save('role_personne', { personne_id, role_id: 1 });
  enforce();
  await assert.rejects(enter(usager, { device_id: 'neuf' }), {
    error: 'no_user_allows_from_this_ip_code_push_adm',
  });
  const office = await enter(usager, { device_id: 'neuf' });
  const profiles = await office.get<{ ClientId: number; Locked: boolean }[]>('/api/Account/Modules');
  assert.deepEqual(
    profiles.map(({ ClientId, Locked }) => [ClientId, Locked]),
    [
      [1, true],
      [3, false],
    ],
  );
  await assert.rejects(enter(`${usager};SMS`, { device_id: 'neuf' }), {
    error: 'no_user_allows_from_this_ip_code',
  });
  cpe.remove('personne', { id: personne_id });
});

test('a director resets the second factor of her own people alone; who works elsewhere too does it by a letter', async () => {
  const usager = 'ecole@demo.example';
  const accounts = accountsOf(backend.common);
  accounts.setOtp(usager, 'SECRET');
  const person = { nom: 'Roy', prenom: 'Anne', personne_type_id: 1, usager };
  const { id: personneId } = cpe.save('personne', person);
  const answer = await direction.post('/api/account/reset_otp', { personneId, all: 1 });
  assert.match(answer, /Un courriel a été envoyé à ecole@demo.example/);
  const letter = backend.outbox.all('email').findLast(({ recipient }) => recipient === usager)!;
  const { pathname, search } = new URL((letter.content as { link: string }).link);
  // Programs that check e-mails open their links too.
  assert.match(await direction.get<string>(pathname + search), /Réinitialiser/);
  assert.equal(accounts.find(usager)!.otp, 'SECRET');
  await direction.post(pathname + search);
  assert.equal(accounts.find(usager)!.otp, null);
  assert.match(await direction.get<string>(pathname + search), /plus valide/);
});
