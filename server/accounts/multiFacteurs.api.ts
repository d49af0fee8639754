import { type Html, html, page, requestId } from '../html.ts';
import { api, check, type OpenCall } from '../api.ts';
import { accountsOf } from './accounts.ts';
import { linkCode } from './letters.ts';

/** Whoever has lost her phone, and works with more than one house, gives up her authenticator application by a letter. */
export default api((app) => {
  app.open.get('/compte/multi-facteurs', (call) => {
    const email = accountsOf(call.common).ownerOf(codeIn(call));
    return email
      ? page(
          'Réinitialiser la connexion multi-facteurs?',
          html`<p>
              À sa prochaine connexion, <b>${email}</b> reliera de nouveau une application d'authentification,
              si un service de garde demande un code.
            </p>
            <form method="post">
              ${requestId()}
              <button>Réinitialiser</button>
            </form>`,
        )
      : answered(false);
  });

  app.open.post('/compte/multi-facteurs', (call) => {
    const accounts = accountsOf(call.common);
    const email = accounts.useCode(codeIn(call));
    if (email) accounts.setOtp(email, null);
    return answered(!!email);
  });
});

const codeIn = ({ query }: OpenCall): string =>
  linkCode('multi-facteurs', check(query, { code: 'text' }).code);

const answered = (isDone: boolean): Html =>
  page(
    isDone ? 'La connexion multi-facteurs est réinitialisée' : "Ce lien n'est plus valide",
    html`<p>
        ${
          isDone
            ? 'Connectez-vous de nouveau avec votre mot de passe.'
            : 'Il a déjà servi ou il est trop ancien. Votre service de garde peut vous en envoyer un autre.'
        }
      </p>
      <a class="button" href="/">Ouvrir Tolvanex</a>`,
  );
