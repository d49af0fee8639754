import { etat, typePersonne } from '#domain/entities/codes';
import { accountsOf, type Account } from './accounts.ts';
import { mailLink } from './letters.ts';
import { clientOf, profilesOf } from './profiles.ts';
import { codePolicy } from './secondFactor.ts';
import { guidsOf } from './roles.ts';
import { countMessage } from './tries.ts';
import { api, check, droit, notFound, sql, type Call } from '../api.ts';
import { homeOf } from '../entity-service/home.ts';
import { childrenOf } from '../personnes/parents.ts';
import { administratorsOnly, isParent } from '../session.ts';
import { userNameIn } from './registration.api.ts';

/** The signed-in user, her rights and places; and the accounts that administrators look after. */
export default api((app) => {
  app.everyone.get('/api/Account/Modules', (call) => profilesOf(call, call.user.email, call.user.signIn));

  app.everyone.get('/api/Account/Roles', ({ db, user }) =>
    guidsOf(db.all('role_personne', { personne_id: user.personneId }).map(({ role_id }) => role_id!)).map(
      (id) => ({ id }),
    ),
  );

  app.everyone.get('/api/Account/Installations', (call) =>
    installationsOf(call).map(({ id, nom, ville, weekend }) => ({
      id,
      name: nom,
      ville,
      weekend: !!weekend,
    })),
  );

  app.everyone.get('/api/Account/userOption', (call) => {
    const { db, user, common } = call;
    const installations = installationsOf(call);
    const chosen = accountsOf(common).profile(user.key)?.installation_id;
    const {
      id = null,
      nom = null,
      ville = null,
    } = installations.find((site) => site.id === chosen) ?? installations[0] ?? {};
    const person = db.one('personne', { id: user.personneId });
    return {
      personneId: user.personneId,
      mfId: user.client === 'bureau' ? (person?.mf_id ?? null) : null,
      id,
      nom,
      ville,
    };
  });

  app.everyone.get('/api/Account/setInstallation', (call) => {
    const { installationId } = check(call.query, { installationId: 'integer' });
    // "All installations" is a view of some screens: the next session begins with a real one.
    if (installationId === -1) return true;
    if (!installationsOf(call).some(({ id }) => id === installationId))
      notFound("Cette installation n'est pas la vôtre.");
    accountsOf(call.common).setInstallation(call.user.key, installationId);
    return true;
  });

  /** Nobody here belongs to the maker's staff. */
  app.everyone.get('/api/Account/IsTolvanex', () => false);

  app.for(droit.administration).get('/api/Account/Users', ({ common, db, query }) => {
    const { id } = check(query, { id: 'text?' });
    const persons = db.all('personne', id ? { id } : sql`usager IS NOT NULL OR email_work IS NOT NULL`);
    const addresses = new Set(
      persons.flatMap(({ usager, email_work }) => [usager, email_work]).filter((text) => !!text),
    );
    return [...addresses].flatMap((address) => {
      const account = accountsOf(common).find(address!);
      return account ? [{ email: account.email, active: !!account.active }] : [];
    });
  });

  /** Makes the account of a person and mails the link that activates it. */
  app.for(droit.administration).get('/api/Account/RegisterAuto', (call) => {
    const email = addressOfClient(call);
    // Asked for once more, an account that is in use stays open.
    if (!accountsOf(call.common).find(email)) accountsOf(call.common).save(email, { active: 0 });
    mailLink(call, 'activation', email);
    return true;
  });

  app.for(droit.administration).get('/api/Account/ConfirmAuto', (call) => {
    const email = addressOfClient(call);
    const account = accountsOf(call.common).find(email) ?? notFound("Cette adresse n'a pas de compte.");
    accountsOf(call.common).save(email, { active: 1 });
    // The password is still hers to choose.
    if (!account.password) mailLink(call, 'activation', email);
    return true;
  });

  /** Is a one-time code at sign-in offered to this user? For parents it is the client who asks for codes, or doesn't. */
  app.everyone.get('/api/account/otp', (call) => {
    if (isParent(call.user)) return false;
    const profile = profilesOf(call, call.user.email).find(({ Key }) => Key === call.user.key);
    return !!profile && codePolicy(call, profile) !== 'none';
  });

  /**
   * Forgets the authenticator application: her own, or that of any person for administrators. Where the account opens
   * another house too, its owner decides; the answer says so.
   */
  app.everyone.post('/api/account/reset_otp', (call) => {
    const { common, db, user, body } = call;
    const { personneId } = check(body, { personneId: 'text' });
    // Of herself she says only who she is: what stands in her file may be another person's address.
    if (personneId !== user.personneId) administratorsOnly(user);
    const person = db.one('personne', { id: personneId }) ?? notFound('Personne inconnue.');
    const addresses = personneId === user.personneId ? [user.email] : [person.usager, person.email_work];
    const accounts = [...new Set(addresses)]
      .flatMap((address) => accountsOf(common).find(address ?? '') ?? [])
      .filter(({ otp }) => otp);
    const isOurs = ({ email }: Account) =>
      email === user.email ||
      profilesOf(call, email).every((profile) => profile.Locked || clientOf(profile) === user.client);
    for (const { email } of accounts.filter(isOurs)) accountsOf(common).setOtp(email, null);
    const shared = accounts.filter((account) => !isOurs(account)).map(({ email }) => email);
    for (const email of shared) {
      countMessage(common, 'letters', email);
      mailLink(call, 'secondFactor', email);
    }
    return shared.length
      ? `Un courriel a été envoyé à ${shared.join(' et à ')}. Comme cette adresse sert aussi dans un autre service de garde, c'est par le lien de ce courriel que la connexion multi-facteurs se réinitialise.`
      : true;
  });

  app.everyone.post('/api/TermsConditions/AcceptTermCondition', ({ common, user, body }) => {
    const { terms } = check(body, { terms: ['text'] });
    accountsOf(common).acceptTerms(user.email, terms);
    return { terms };
  });

  app.everyone.get('/api/Account/delete', ({ common, user }) => {
    accountsOf(common).delete(user.email);
    return true;
  });
});

/** Administrators look after the addresses of their own client's persons only. */
function addressOfClient(call: Call): string {
  const address = userNameIn(call);
  const person = call.db.all('personne', sql`lower(${address}) IN (lower(usager), lower(email_work))`)[0];
  return person ? address : notFound("Personne n'a cette adresse.");
}

/**
 * Where the person works; parents, and providers of home daycares, see the places of their children. Users look after the
 * whole house: their places only say of which ones they are told by e-mail.
 */
function installationsOf({ db, user }: Call) {
  const statut = etat.actif;
  if (user.personneTypeId === typePersonne.utilisateur) return db.all('installation', { statut });
  const own = db
    .all('educatrice_installation', { personne_id: user.personneId })
    .map(({ installation_id }) => installation_id);
  const family = homeOf(db, user)?.persons ?? childrenOf(db, user.personneId, user.personneTypeId);
  const children = db.all('personne', { id: family });
  const ids = own.length ? own : children.map(({ installation_id }) => installation_id);
  return db.all('installation', { statut, id: ids });
}
