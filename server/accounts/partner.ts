import { createHash, randomBytes } from 'node:crypto';
import type { Account, Accounts } from './accounts.ts';
import { fingerprint } from './passwords.ts';

/** Tells the token endpoint that an ID token comes in place of a user name; both sides agree on it. */
export const partnerMarker = process.env['PARTNER_MARKER'] || 'RavezeveZozaz';
/** Our client at the partner. */
export const clientId = 'Tolvanex';

/** Whom the partner knows, by the password that she had then: whatever it gave for that one ends with it. */
interface Known {
  readonly email: string;
  readonly mark: string;
}

/** What the partner was asked, until the answer is fetched. */
export interface Request extends Known {
  redirect_uri: string;
  nonce: string | null;
  code_challenge: string;
}

const life = 3600;
const oneMinute = 60_000;

/** The identity provider of the demonstration: it knows the same persons, with the same passwords. */
export class Partner {
  readonly #requests = new Map<string, Request>();
  readonly #refreshTokens = new Map<string, Known>();

  /** A code that fetches the tokens once, within a minute. */
  grant(request: Request): string {
    const code = randomBytes(24).toString('base64url');
    this.#requests.set(code, request);
    setTimeout(() => this.#requests.delete(code), oneMinute).unref();
    return code;
  }

  /** The tokens for a code, or for a refresh token; null when it is not, or no longer, good for any. */
  tokens(accounts: Accounts, issuer: string, form: Record<string, string | undefined>) {
    const refreshed = this.#refreshTokens.get(form['refresh_token'] ?? '');
    const request = this.#take(form);
    const known = request ?? refreshed;
    if (!known || !isStill(accounts, known)) return null;
    const { email, mark } = known;
    const now = Math.floor(Date.now() / 1000);
    const claims = { iss: issuer, sub: email, aud: clientId, iat: now, exp: now + life };
    const refresh_token = refreshed ? form['refresh_token']! : randomBytes(24).toString('base64url');
    this.#refreshTokens.set(refresh_token, { email, mark });
    return {
      id_token: accounts.signer.sign({
        ...claims,
        email,
        email_verified: true,
        mark,
        nonce: request?.nonce ?? undefined,
      }),
      access_token: accounts.signer.sign(claims),
      refresh_token,
      token_type: 'Bearer',
      expires_in: life,
      scope: 'openid email profile',
    };
  }

  revoke(refreshToken: string): void {
    this.#refreshTokens.delete(refreshToken);
  }

  #take({ code = '', redirect_uri, code_verifier = '' }: Record<string, string | undefined>): Request | null {
    const request = this.#requests.get(code);
    this.#requests.delete(code);
    if (!request || request.redirect_uri !== redirect_uri) return null;
    const challenge = createHash('sha256').update(code_verifier).digest('base64url');
    return request.code_challenge === challenge ? request : null;
  }
}

export const markOf = (account: Account | undefined): string => fingerprint(account?.password ?? '');
const isStill = (accounts: Accounts, { email, mark }: Known): boolean =>
  mark === markOf(accounts.find(email));

/** The address that an ID token of the partner vouches for. */
export function emailIn(accounts: Accounts, idToken: string): string | null {
  const { aud, email, mark } = accounts.signer.read(idToken) ?? {};
  if (aud !== clientId || typeof email !== 'string') return null;
  return isStill(accounts, { email, mark: String(mark) }) ? email : null;
}
