import { isEmail, isLongEnough, isVaried, longest } from '#domain/rules/registration';
import { accountsOf } from './accounts.ts';
import { linkCode, mailLink } from './letters.ts';
import { hashPassword } from './passwords.ts';
import { countMessage, countQuestion, forgetGuesses } from './tries.ts';
import { api, check, Refusal, type OpenCall } from '../api.ts';
import { errorLine, Html, html, page, requestId } from '../html.ts';

const signs = '$ @ ! % * ? &';
const rules = [
  'au moins 8 caractères',
  'une minuscule, une majuscule et un chiffre',
  `un signe parmi ${signs}`,
  "au début, une lettre sans accent, un chiffre ou l'un de ces signes",
];
const listed = new Html(rules.map((rule) => html`<li>${rule}</li>`.text).join(''));
const weakPassword = `Il manque quelque chose à ce mot de passe. Il lui faut : ${rules.join('; ')}.`;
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
    countQuestion(call.common, call.request.ip);
    const problems = [
      !isEmail(form.username) && "L'adresse courriel n'est pas valide.",
      accounts.find(form.username)?.active && 'Un compte existe déjà pour cette adresse courriel.',
      !isStrong(form.password) && weakPassword,
      form.password !== form.confirmPassword && 'Les deux mots de passe diffèrent.',
    ].filter((problem) => typeof problem === 'string');
    if (problems.length) throw new Refusal(400, problems.join(' '), { ModelState: { username: problems } });
    // Who types an address may not be its owner: she chooses the password, on the page that her letter opens.
    // Who asks again, since the answer or the letter got lost, gets another letter.
    countMessage(call.common, 'letters', form.username);
    accounts.save(form.username, { active: 0 });
    mailLink(call, 'confirmation', form.username);
    return true;
  });

  app.open.get('/api/Account/SendConfirmation', (call) => {
    countQuestion(call.common, call.request.ip);
    const account = accountsOf(call.common).find(userNameIn(call));
    if (!account || account.active) return 0;
    countMessage(call.common, 'letters', account.email);
    mailLink(call, 'confirmation', account.email);
    return 1;
  });

  app.open.get('/api/Account/SendResetPassword', (call) => {
    countQuestion(call.common, call.request.ip);
    const account = accountsOf(call.common).find(userNameIn(call));
    if (!account) return 0;
    countMessage(call.common, 'letters', account.email);
    mailLink(call, 'reset', account.email);
    return 1;
  });

  app.open.get('/compte/mot-de-passe', ({ common, query }) => {
    const { code } = check(query, { code: 'text' });
    const email = accountsOf(common).ownerOf(linkCode('mot-de-passe', code));
    return email ? passwordForm(email, null) : expired;
  });

  app.open.post('/compte/mot-de-passe', async ({ common, query, body }) => {
    const accounts = accountsOf(common);
    const code = linkCode('mot-de-passe', check(query, { code: 'text' }).code);
    const { password, confirmation } = check(body, { password: 'text', confirmation: 'text' });
    const owner = accounts.ownerOf(code);
    if (!owner) return expired;
    if (password !== confirmation) return passwordForm(owner, 'Les deux mots de passe diffèrent.');
    if (password.length > longest.password)
      return passwordForm(owner, `Ce mot de passe est trop long : ${longest.password} signes au plus.`);
    if (!isStrong(password))
      return passwordForm(owner, 'Ce mot de passe ne remplit pas encore toutes les conditions.');
    const hash = await hashPassword(password);
    const email = accounts.useCode(code);
    if (!email) return expired;
    accounts.save(email, { password: hash, active: 1 });
    accounts.forgetCodes(email);
    forgetGuesses(common, email);
    accounts.signOutEverywhere(email);
    return done(
      'Votre mot de passe est enregistré',
      'Il vaut pour tous vos appareils : connectez-vous avec lui.',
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

const passwordForm = (email: string, error: string | null) =>
  page(
    'Choisir un mot de passe',
    html`${errorLine(error)}
      <form method="post">
        ${requestId()}
        <label
          >Compte <input type="email" name="username" autocomplete="username" value="${email}" readonly
        /></label>
        <label
          >Mot de passe
          <input
            type="password"
            name="password"
            autocomplete="new-password"
            aria-describedby="rules"
            required
            autofocus
        /></label>
        <ul id="rules">
          ${listed}
        </ul>
        <label
          >Confirmation <input type="password" name="confirmation" autocomplete="new-password" required
        /></label>
        <button>Enregistrer</button>
      </form>`,
  );
