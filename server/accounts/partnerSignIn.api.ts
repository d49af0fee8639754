import { accountsOf, type Account } from './accounts.ts';
import { byPassword } from './grants.ts';
import { clientId, markOf, Partner, type Request } from './partner.ts';
import { api, check, refuse, Refusal, type OpenCall } from '../api.ts';
import { errorLine, type Html, html, page } from '../html.ts';

const refusals: Record<string, string> = {
  invalid_grant: "Le courriel ou le mot de passe n'est pas le bon.",
  email_not_confirmed: "Cette adresse n'est pas encore confirmée.",
};

/** A small OpenID Connect provider, for signing in through a partner. */
export default api((app) => {
  const partner = new Partner();

  /** One demonstration identity provider stands behind all of them. */
  app.open.get('/api/account/isLoginPartnersAvailable', () => ({
    google: true,
    facebook: false,
    apple: false,
    microsoft: true,
  }));

  app.open.get('/partenaires/.well-known/openid-configuration', (call) => {
    const issuer = issuerOf(call);
    return {
      issuer,
      authorization_endpoint: `${issuer}authorize`,
      token_endpoint: `${issuer}token`,
      jwks_uri: `${issuer}jwks`,
      end_session_endpoint: `${issuer}logout`,
      revocation_endpoint: `${issuer}revoke`,
      response_types_supported: ['code'],
      grant_types_supported: ['authorization_code', 'refresh_token'],
      subject_types_supported: ['public'],
      id_token_signing_alg_values_supported: ['ES256'],
      token_endpoint_auth_methods_supported: ['none'],
      code_challenge_methods_supported: ['S256'],
      scopes_supported: ['openid', 'email', 'profile'],
      ui_locales_supported: ['fr-CA'],
    };
  });

  app.open.get('/partenaires/jwks', ({ common }) => ({ keys: [accountsOf(common).signer.publicKey] }));

  app.open.get('/partenaires/authorize', (call) => {
    const { redirect_uri, state } = asked(call);
    if (check(call.query, { prompt: 'text?' }).prompt === 'none') {
      return call.reply.redirect(withParameters(redirect_uri, { error: 'login_required', state }));
    }
    return signInPage();
  });

  app.open.post('/partenaires/authorize', async (call) => {
    const { state, ...request } = asked(call);
    const { email, password } = check(call.body, { email: 'text', password: 'text' });
    let account: Account;
    try {
      account = await byPassword(call, { email, password });
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      const { error_description: text } = error.details as { readonly error_description?: string };
      return signInPage(text ?? refusals[error.message] ?? error.message, email);
    }
    const code = partner.grant({ ...request, email: account.email, mark: markOf(account) });
    return call.reply.redirect(withParameters(request.redirect_uri, { code, state }));
  });

  app.open.post('/partenaires/token', (call) => {
    const form = (call.body ?? {}) as Record<string, string | undefined>;
    const tokens = partner.tokens(accountsOf(call.common), issuerOf(call), form);
    if (!tokens) throw new Refusal(400, 'invalid_grant', { error: 'invalid_grant' });
    return tokens;
  });

  app.open.post('/partenaires/revoke', ({ body }) => {
    partner.revoke(check(body, { token: 'text' }).token);
    return {};
  });

  app.open.get('/partenaires/logout', (call) => {
    const { post_logout_redirect_uri: back, state } = check(call.query, {
      post_logout_redirect_uri: 'text?',
      state: 'text?',
    });
    if (back && isOurs(call, back)) return call.reply.redirect(withParameters(back, { state }));
    return page('Votre session est fermée', html`<a class="button" href="/">Ouvrir Tolvanex</a>`);
  });
});

const issuerOf = ({ request }: OpenCall) => `${request.protocol}://${request.host}/partenaires/`;

/** Answers go to our own pages and to the phone application alone. */
const isOurs = ({ request }: OpenCall, address: string) =>
  URL.parse(address)?.origin === `${request.protocol}://${request.host}` ||
  (/^tolvanex-auth:\/\//.test(address) && URL.canParse(address));

function asked(call: OpenCall): Omit<Request, 'email' | 'mark'> & { state: string | null } {
  const { client_id, response_type, ...request } = check(call.query, {
    client_id: 'text',
    response_type: 'text',
    redirect_uri: 'text',
    state: 'text?',
    nonce: 'text?',
    code_challenge: 'text',
  });
  if (client_id !== clientId || response_type !== 'code' || !isOurs(call, request.redirect_uri)) {
    refuse("Cette demande de connexion ne vient pas d'une application connue.");
  }
  return request;
}

function withParameters(address: string, parameters: Record<string, string | null>): string {
  const url = new URL(address);
  for (const [name, value] of Object.entries(parameters)) if (value) url.searchParams.set(name, value);
  return url.href;
}

function signInPage(error: string | null = null, email = ''): Html {
  return page(
    'Connexion par un partenaire',
    html`${errorLine(error)}
      <form method="post">
        <label
          >Courriel
          <input type="email" name="email" value="${email}" autocomplete="username" required autofocus
        /></label>
        <label
          >Mot de passe <input type="password" name="password" autocomplete="current-password" required
        /></label>
        <button>Se connecter</button>
      </form>`,
  );
}
