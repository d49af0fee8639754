import { isEmail, isLongEnough, isVaried } from '#domain/rules/registration';
import { accountsOf } from './accounts.ts';
import { linkCode, mailLink } from './letters.ts';
import { hashPassword } from './passwords.ts';
import { api, check, Refusal, type OpenCall } from '../api.ts';
import { errorLine, html, page } from '../html.ts';

const weakPassword =
  'Le mot de passe compte au moins 8 caractères, dont une minuscule, une majuscule, un chiffre et un signe parmi $ @ ! % * ? &.';
const isStrong = (password: string) => isLongEnough(password) && isVaried(password);

/** Both applications encode this address once more than the query needs. */
export function userNameIn({ query }: OpenCall): string {
  const { userName } = check(query, { userName: 'text' });
  try {
    return decodeURIComponent(userName);
  } catch {
    return userName;
  }
}

/** Making an account, confirming its address, choosing a password. */
export default api((app) => {
  app.open.post('/api/Account/Register', (call) => {
    const form = check(call.body, { username: 'text', password: 'text', confirmPassword: 'text' });
    const accounts = accountsOf(call.common);
    const problems = [
      !isEmail(form.username) && "L'adresse courriel n'est pas valide.",
      accounts.find(form.username) && 'Un compte existe déjà pour cette adresse courriel.',
      !isStrong(form.password) && weakPassword,
      form.password !== form.confirmPassword && 'Les deux mots de passe diffèrent.',
    ].filter((problem) => typeof problem === 'string');
    if (problems.length) throw new Refusal(400, problems.join(' '), { ModelState: { username: problems } });
    // Who types an address may not be its owner: she chooses the password, on the page that her letter opens.
    accounts.save(form.username, { active: 0 });
    mailLink(call, 'confirmation', form.username);
    return true;
  });

  app.open.get('/api/Account/SendConfirmation', (call) => {
    const account = accountsOf(call.common).find(userNameIn(call));
    if (!account || account.active) return 0;
    mailLink(call, 'confirmation', account.email);
    return 1;
  });

  app.open.get('/api/Account/SendResetPassword', (call) => {
    const account = accountsOf(call.common).find(userNameIn(call));
    if (!account) return 0;
    mailLink(call, 'reset', account.email);
    return 1;
  });

  app.open.get('/compte/mot-de-passe', ({ common, query }) => {
    const { code } = check(query, { code: 'text' });
    return accountsOf(common).ownerOf(linkCode('mot-de-passe', code)) ? passwordForm(null) : expired;
  });

  app.open.post('/compte/mot-de-passe', async ({ common, query, body }) => {
    const accounts = accountsOf(common);
    const code = linkCode('mot-de-passe', check(query, { code: 'text' }).code);
    const { password, confirmation } = check(body, { password: 'text', confirmation: 'text' });
    if (!accounts.ownerOf(code)) return expired;
    if (password !== confirmation) return passwordForm('Les deux mots de passe diffèrent.');
    if (!isStrong(password)) return passwordForm(weakPassword);
    const hash = await hashPassword(password);
    const email = accounts.useCode(code);
    if (!email) return expired;
    accounts.save(email, { password: hash, active: 1, failures: 0, blocked_until: 0 });
    accounts.signOutEverywhere(email);
    return done(
      'Votre mot de passe est enregistré',
      'Il vaut pour tous vos appareils : connectez-vous de nouveau.',
    );
  });
});

const done = (title: string, text: string) =>
  page(
    title,
    html`<p>${text}</p>
      <a class="button" href="/">Ouvrir Tolvanex</a>`,
  );

const expired = page(
  "Ce lien n'est plus valide",
  html`<p>Il a déjà servi ou il est trop ancien. Demandez-en un nouveau à la page de connexion.</p>
    <a class="button" href="/">Ouvrir Tolvanex</a>`,
);

const passwordForm = (error: string | null) =>
  page(
    'Choisir un mot de passe',
    html`${errorLine(error)}
      <form method="post">
        <label
          >Mot de passe <input type="password" name="password" autocomplete="new-password" required autofocus
        /></label>
        <label
          >Confirmation <input type="password" name="confirmation" autocomplete="new-password" required
        /></label>
        <button>Enregistrer</button>
      </form>`,
  );
