import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';
import { addPhone } from './phones.ts';
import { codeAt, isCodeValid } from './totp.ts';

const direction = await signIn('direction');

const enter = (username: string, more?: Record<string, string>) =>
  signIn().then((visitor) => visitor.signIn(username, 'demo', { device_id: 'tablette', ...more }));

test('codes are those of RFC 6238, and a neighbouring half-minute counts', () => {
  const secret = 'GEZDGNBVGY3TQOJQGEZDGNBVGY3TQOJQ';
  assert.equal(codeAt(secret, 59_000), '287082');
  assert.equal(codeAt(secret, 1111111109_000), '081804');
  assert.ok(isCodeValid(secret, '287 082', 65_000));
  assert.ok(!isCodeValid(secret, '287082', 95_000));
});

test('a client that asks its educators for a code gets them enrolled, then asks every time', async () => {
  const { cpe } = backend.databases;
  const option = cpe.save('client_option', { client_id: 1, option_id: 69, value: 'true' });
  const username = 'educatrice@demo.example';
  const refusal = await enter(username).catch((error: { error: string; error_description: string }) => error);
  assert.equal(refusal?.error, 'otp_reset_required');
  const [secret = '', address] = refusal!.error_description.split(';');
  assert.match(address!, new RegExp(`^otpauth://totp/.*secret=${secret}`));

  await assert.rejects(enter(username, { otpCode: '000000' }), { error: 'otp_error' });
  await enter(username, { otpCode: codeAt(secret, Date.now()) });
  await assert.rejects(enter(username), { error: 'otp_required' });

  const { personneId } = await direction.get<{ personneId: string }>('/api/Account/userOption');
  assert.equal(await direction.post('/api/account/reset_otp', { personneId, all: 1 }), true);
  cpe.remove('client_option', { id: option.id });
  await enter(username);
});

test('with advanced security a new device waits for the administration, or for a code by SMS', async () => {
  await direction.post('/api/security/upd_ip_client_enforced', { enforced: true, app: 'ALL_ZIV' });
  const educator = 'educatrice@demo.example';
  await enter(educator);
  await assert.rejects(enter(educator, { device_id: 'autre' }), {
    error: 'no_user_allows_from_this_ip_code_push',
  });
  await assert.rejects(enter(`${educator};SMS`, { device_id: 'autre' }), {
    error: 'no_user_allows_from_this_ip_code_push',
  });

  type Request = { device_id: number; code: string; email: string };
  const waiting = await direction.get<Request[]>('/api/security/ip_client_email_device_code?app=Tolvanex');
  const request = waiting.find(({ email }) => email === educator);
  const answer = { id: request!.device_id, code: 'faux', allowed: true };
  assert.ok('error' in (await direction.post<object>('/api/security/authorizeClientEmailDevice', answer)));
  await direction.post('/api/security/authorizeClientEmailDevice', { ...answer, code: request!.code });
  await enter(educator, { device_id: 'autre' });

  const director = 'direction@demo.example';
  await assert.rejects(enter(`${director};SMS`, { device_id: 'neuf' }), {
    error: 'no_user_allows_from_this_ip_code',
  });
  const code = /\d{6}/.exec(String(backend.outbox.all('sms').at(-1)!.content))![0];
  const { id } = backend.common.prepare("SELECT id FROM device WHERE device_id = 'neuf'").get()!;
  const guessed = await direction.get(`/compte/mot-de-passe?code=${director}/${id}/${code}`);
  assert.match(String(guessed), /n&#39;est plus valide/, 'six digits choose no new password');
  await enter(`${director};${code}`, { device_id: 'neuf' });
  await direction.post('/api/security/upd_ip_client_enforced', { enforced: false, app: 'Tolvanex' });
});

test('sign-ins are approved on the phones of the administrators of today', async () => {
  const { cpe } = backend.databases;
  const former = { id: 'ancienne', usager: 'Ancienne@cpe.example', personne_type_id: 3, statut: 208 };
  cpe.save('personne', former);
  cpe.save('role_personne', { role_id: 1, personne_id: former.id });
  addPhone(backend.common, {
    registrationId: 'téléphone',
    deviceId: '',
    provider: '',
    email: 'ancienne@cpe.example',
  });
  await direction.post('/api/security/upd_ip_client_enforced', { enforced: true, app: 'ALL_ZIV' });
  const told = async (device_id: string) => {
    await assert.rejects(enter('educatrice@demo.example', { device_id }));
    return (backend.outbox.all('push').at(-1)!.content as { phones: string[] }).phones.includes('téléphone');
  };
  assert.equal(await told('un'), true);
  cpe.save('personne', { id: former.id, statut: 220 });
  assert.equal(await told('deux'), false);
  await direction.post('/api/security/upd_ip_client_enforced', { enforced: false, app: 'Tolvanex' });
});

test('blocking a device signs it out', async () => {
  const phone = await signIn('educatrice');
  type Place = { id: number; ip_client_id: number; email: string };
  const places = await direction.get<Place[]>('/api/security/ip_client_email');
  const { ip_client_id, email } = places.findLast((place) => place.email === 'educatrice@demo.example')!;
  const devices = await direction.get<{ id: number; device_id: string }[]>(
    `/api/security/ip_client_email_device?email=${email}&ipClientId=${ip_client_id}`,
  );
  const ids = devices.filter(({ device_id }) => device_id === 'essai').map(({ id }) => id);
  await direction.post('/api/security/updateClientEmailDevice', {
    ids,
    allowed: false,
    current_device_id: 'bureau',
  });
  await assert.rejects(phone.get('/api/Account/Roles'), { status: 401 });
});
