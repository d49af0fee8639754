/*
 * Drives the token endpoint through injected requests and reads what comes back: a form goes in,
 * the claims of the answer are decoded, and the token is then offered to the session check. The
 * tests share one backend, so accounts, failed guesses and changed persons outlive the test that
 * made them. That is why several use an address or a remote address of their own, or put a date
 * back at the end.
 */
import assert from 'node:assert/strict';
import { mock, test } from 'node:test';
import { sessionOf } from '../session.ts';
import { backend, signIn } from '../testing.ts';
import { day } from '../time.ts';
import { accountsOf } from './accounts.ts';
import { endAccess } from './comptes.rules.ts';
import { profilesOf } from './profiles.ts';

/**
 * One shape for success and refusal: the tokens are there in the one case, the error fields in the
 * other.
 */
interface Answer {
  status: number;
  access_token?: string;
  refresh_token?: string;
  error?: string;
  error_description?: string;
}

/**
 * The form is spread last, so a test names just what differs from a password sign-in with `demo`
 * on the device `test`, and can even replace the grant type.
 */
async function token(form: Record<string, string>, remoteAddress?: string): Promise<Answer> {
  const answer = await backend.app.inject({
    method: 'POST',
    url: '/Token',
    remoteAddress,
    headers: { 'content-type': 'application/x-www-form-urlencoded;charset=utf-8' },
    payload: new URLSearchParams({
      grant_type: 'password',
      password: 'demo',
      device_id: 'test',
      ...form,
    }).toString(),
  });
  return { status: answer.statusCode, ...answer.json<object>() };
}
/**
 * Reads the payload without checking the signature. A refused sign-in has no token, so the test
 * then fails here with a TypeError.
 */
const claimsOf = (jwt = '') => JSON.parse(Buffer.from(jwt.split('.')[1]!, 'base64url').toString());
/**
 * Keeps the order of the claims, so the first key belongs to the first profile. The pattern minds
 * case: `CLIENT_ID` is no profile.
 */
const keysOf = (claims: object) =>
  Object.keys(claims).flatMap((name) => /^Client_(.+)/.exec(name)?.[1] ?? []);
/**
 * Called without arguments it sends an empty bearer token and an empty key.
 */
const sessionWith = (jwt = '', PrivateKey = '', url = '/api/x') =>
  sessionOf({ url, headers: { authorization: `Bearer ${jwt}`, privatekey: PrivateKey } }, backend.common);

test('the claims tell every profile, with the code of its database and its lock', async () => {
  const claims = claimsOf((await token({ username: 'multi@demo.example' }))['access_token']);
  const keys = keysOf(claims);
  assert.equal(claims.unique_name, 'multi@demo.example');
  // Each row holds the key up to its first underscore, the client's number and the lock. Later
  // tests rely on this order: the second profile is the school, the third is locked.
  assert.deepEqual(
    keys.map((key) => [key.split('_')[0], claims[`Client_${key}`], claims[`Locked_${key}`]]),
    [
      ['C27K5D', 1, false],
      ['E58S3G', 2, false],
      ['M83T65', 3, true],
    ],
  );
  // A password sign-in names no profile, so the first one is the current one.
  assert.equal(claims.PERSON_ID, claims[`PersonneId_${keys[0]}`]);
});

test('what is too long for an address or a password is not even looked at, and its sender reads so', async () => {
  // The address has 250 + 13 = 263 characters. The password has 1001 characters but 2002 bytes in
  // UTF-8; the limit is compared with the string's length, not with its bytes.
  for (const [form, refusal] of [
    [{ username: `${'a'.repeat(250)}@demo.example` }, /adresse courriel est trop longue/],
    [{ username: 'direction@demo.example', password: 'é'.repeat(1001) }, /mot de passe est trop long/],
  ] as const)
    assert.match((await token(form)).error_description!, refusal);
});

test('a new parent may open the portal, a grandmother may not', async () => {
  const { cpe } = backend.databases;
  const accounts = accountsOf(backend.common);
  // The stored hash is reused, so the password `demo` opens the new accounts as well.
  const { password } = accounts.find('parent@demo.example')!;
  const enfant = cpe.one('personne', { personne_type_id: -1 })!.id;
  // Apart from the name, the two differ just in the type of their link to the child, so the link
  // alone must decide the roles.
  for (const [prenom, type, expected] of [
    ['Sophie', -106, '8,9,60'],
    ['Jeanne', -111, ''],
  ] as const) {
    const usager = `${prenom}@famille.example`;
    const { id } = cpe.save('personne', {
      prenom,
      nom: 'Bélanger',
      usager,
      personne_type_id: 1,
      statut: 208,
    });
    // Roles are worked out when the token is issued, so the link has to be there before the
    // sign-in.
    cpe.save('personne_lien', { personne_id: enfant, personne_liee_id: id, type });
    accounts.save(usager, { password, active: 1 });
    const claims = claimsOf((await token({ username: usager })).access_token);
    assert.equal(claims[`PersonneRoles_${keysOf(claims)[0]}`], expected, prenom);
  }
});

test('a profile of somebody with one name alone is called by it', () => {
  const usager = 'roy@famille.example';
  backend.databases.cpe.save('personne', { nom: 'Roy', usager, personne_type_id: 1, statut: 208 });
  assert.equal(profilesOf(backend, usager)[0]!.personName, 'Roy');
});

test('a refresh serves the chosen profile and leaves its token valid for the other layer', async () => {
  const signedIn = await token({ username: 'multi@demo.example' });
  const [, school] = keysOf(claimsOf(signedIn.access_token));
  const form = {
    grant_type: 'refresh_token',
    refresh_token: signedIn.refresh_token!,
    private_key: school!,
  };
  // The same refresh token is sent twice on purpose: it must not be used up by the first call.
  for (const answer of [await token(form), await token(form)]) {
    const claims = claimsOf(answer.access_token);
    assert.equal(claims.CLIENT_ID, 2);
    // This claim is a JSON string within the JSON payload, hence the second parse. It lists all
    // three profiles although one was chosen.
    assert.equal(JSON.parse(claims.AUTHENTICATION_APP).length, 3);
    assert.equal(sessionWith(answer.access_token, school).client, 'ecole');
  }
});

// A wrong password and an unknown address must give the same error; the second is sent with the
// default password.
for (const [name, form, error] of [
  ['a wrong password', { username: 'parent@demo.example', password: 'x' }, 'invalid_grant'],
  ['an unknown address', { username: 'personne@demo.example' }, 'invalid_grant'],
  ['an invented refresh token', { grant_type: 'refresh_token', refresh_token: 'x' }, 'invalid_grant'],
] as const) {
  test(`${name} is refused`, async () => {
    const answer = await token(form);
    assert.deepEqual([answer.status, answer.error], [400, error]);
  });
}

test('a call needs an intact token and a profile of its own', async () => {
  const { access_token = '' } = await token({ username: 'educatrice@demo.example' });
  const other = await token({ username: 'direction@demo.example' });
  const [own, foreign] = [access_token, other.access_token!].map((jwt) => keysOf(claimsOf(jwt))[0]);
  const [head, , signature] = access_token.split('.');
  // Changed claims between the original header and signature: the signature no longer fits them.
  const forged = Buffer.from(JSON.stringify({ ...claimsOf(access_token), ROLES: '1' })).toString('base64url');
  assert.equal(sessionWith(access_token, own).personneTypeId, 2);
  // The token is intact here, but the key belongs to a profile of another account.
  assert.throws(() => sessionWith(access_token, foreign), { status: 401 });
  assert.throws(() => sessionWith(`${head}.${forged}.${signature}`, own), { status: 401 });
  assert.throws(() => sessionWith(), { status: 401 });
});

test('a locked profile opens nothing but the chooser of profiles', async () => {
  const { access_token = '' } = await token({ username: 'multi@demo.example' });
  const locked = keysOf(claimsOf(access_token))[2]!;
  assert.equal(sessionWith(access_token, locked, '/api/Account/Modules?x=1').key, locked);
  // None of these endings may make a data path pass for one that is open to a locked profile, be
  // it in the fragment, the query or the path itself.
  for (const ending of ['', '#/ping', '?x=/ping', '/ping']) {
    const url = `/breeze/Breeze/personne${ending}`;
    assert.throws(() => sessionWith(access_token, locked, url), { status: 401 }, url);
  }
});

test('an access token lives an hour, and an unused sign-in thirty days', async () => {
  const { access_token, refresh_token = '' } = await token({ username: 'educatrice@demo.example' });
  const [key] = keysOf(claimsOf(access_token));
  // Moves Date alone, so real timers go on running. The await inside the try matters: without it
  // the clock would be put back before an asynchronous look had finished.
  const inDays = async <T>(days: number, look: () => T) => {
    mock.timers.enable({ apis: ['Date'], now: Date.now() + days * 24 * 3600_000 });
    try {
      return await look();
    } finally {
      mock.timers.reset();
    }
  };
  const refresh = () => token({ grant_type: 'refresh_token', refresh_token });
  // 0.04 days are 57.6 minutes and 0.05 days are 72, on either side of the hour.
  assert.equal(await inDays(0.04, () => sessionWith(access_token, key).key), key);
  await assert.rejects(
    inDays(0.05, () => sessionWith(access_token, key)),
    { status: 401 },
  );
  // Each refresh starts the thirty days anew: day 58 is 29 days after the last use, day 89 is 31
  // days after it.
  assert.equal((await inDays(29, refresh)).status, 200);
  assert.equal((await inDays(58, refresh)).status, 200);
  assert.equal((await inDays(89, refresh)).error, 'invalid_grant');
});

test("a stranger's guesses are counted, however many come at once, and leave her own devices alone", async () => {
  const username = 'ecole@demo.example';
  // Makes this device known to the account before the guessing starts; it is the one that must
  // still get in below.
  assert.equal((await token({ username, device_id: 'bureau' })).status, 200);
  const guesses = Array.from({ length: 60 }, (_, n) =>
    token({ username, device_id: `${n}`, password: n === 59 ? 'demo' : 'x' }),
  );
  const answers = await Promise.all(guesses);
  // Ten guesses are answered as wrong, the rest as blocked. The last one carries the right
  // password and is blocked all the same.
  assert.equal(answers.filter(({ error }) => error === 'invalid_grant').length, 10);
  assert.equal(answers.at(-1)!.error, 'email_blocked');
  assert.equal((await token({ username, device_id: 'bureau' })).status, 200);
  assert.equal((await token({ username, device_id: 'neuf' }, '192.0.2.7')).status, 200, 'from elsewhere');
  // Sixteen minutes later the block has passed, even for a device this account has not used. The
  // clock is put back before the assertion, so that its failure would not shift the later tests.
  mock.timers.enable({ apis: ['Date'], now: Date.now() + 16 * 60_000 });
  const later = await token({ username });
  mock.timers.reset();
  assert.equal(later.status, 200);
});

test('a whole staff room that signs in at once shuts no new device out', async () => {
  const enter = (device_id: string, password = 'demo') =>
    token({ username: 'bureau@demo.example', device_id, password }, '192.0.2.9');
  // 25 is well above the ten wrong guesses allowed in the test before, so right passwords must not
  // add up as guesses do.
  const answers = await Promise.all(Array.from({ length: 25 }, (_, n) => enter(`tablette ${n}`)));
  assert.ok(answers.every(({ status }) => status === 200));
  assert.equal((await enter('neuve')).status, 200);
});

test('on the evening on which all parents make their accounts, many try before they have opened their letter', async () => {
  const enter = (username: string) =>
    token({ username, device_id: username, password: 'demo' }, '192.0.2.10');
  for (let n = 0; n < 101; n++) {
    // Neither active nor with a password: such an account is refused as unconfirmed, which must
    // not count against the address they all share.
    accountsOf(backend.common).save(`parent${n}@soiree.example`, { active: 0 });
    await enter(`parent${n}@soiree.example`);
  }
  assert.equal((await enter('bureau@demo.example')).status, 200);
});

test('whoever works here no longer comes in from the day after her last one', async () => {
  const { cpe } = backend.databases;
  const username = 'educatrice@demo.example';
  const { id } = cpe.one('personne', { usager: username })!;
  const isLocked = async (date_depart: string | null) => {
    // The lock is a claim, so each change of the date needs a new token to show. The calls run in
    // order, and the last one, null, opens the profile again for the tests that follow.
    cpe.save('personne', { id, date_depart });
    const claims = claimsOf((await token({ username })).access_token);
    return claims[`Locked_${keysOf(claims)[0]}`];
  };
  assert.deepEqual(
    [await isLocked(day()), await isLocked(day(-1)), await isLocked(null)],
    [false, true, false],
  );
});

test('who was signed in on her last evening is so no more the next morning', async () => {
  const { cpe } = backend.databases;
  const her = await signIn('educatrice');
  const { id } = cpe.one('personne', { usager: 'educatrice@demo.example' })!;
  const meanwhile = async (date_depart: string | null) => {
    // Without a user no rule signs her out at once: the day has passed by itself.
    cpe.prepare('UPDATE personne SET date_depart = ? WHERE id = ?').run(date_depart, id);
    endAccess(backend, cpe, day(-1));
    return her.get('/api/Account/userOption');
  };
  // On the last day itself the sign-in still works; the same sign-in is refused once that day is
  // yesterday.
  await meanwhile(day());
  await assert.rejects(meanwhile(day(-1)), { status: 401 });
  cpe.save('personne', { id, date_depart: null });
});
