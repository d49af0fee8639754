import {
  createPrivateKey,
  createPublicKey,
  generateKeyPairSync,
  sign,
  verify,
  type JsonWebKey,
} from 'node:crypto';

export type Claims = Record<string, unknown> & { exp?: number };

export interface Signer {
  sign(claims: Claims): string;
  /** The claims of an intact token that has not expired at that time, or null. */
  read(token: string, time?: number): Claims | null;
  /** What others need to check our signatures. */
  readonly publicKey: JsonWebKey;
}

const encode = (value: unknown) => Buffer.from(JSON.stringify(value)).toString('base64url');
const algorithm = 'ES256';
const kid = 'tolvanex';

export const newKey = (): JsonWebKey =>
  generateKeyPairSync('ec', { namedCurve: 'P-256' }).privateKey.export({ format: 'jwk' });

export function signer(key: JsonWebKey): Signer {
  const privateKey = createPrivateKey({ key, format: 'jwk' });
  const publicKey = createPublicKey(privateKey);
  const header = encode({ alg: algorithm, typ: 'JWT', kid });
  return {
    publicKey: { ...publicKey.export({ format: 'jwk' }), kid, alg: algorithm, use: 'sig' },
    sign(claims) {
      const content = `${header}.${encode(claims)}`;
      const signature = sign('sha256', Buffer.from(content), { key: privateKey, dsaEncoding: 'ieee-p1363' });
      return `${content}.${signature.toString('base64url')}`;
    },
    read(token, time = Date.now()) {
      const [head, body, signature, ...rest] = token.split('.');
      if (head !== header || !body || !signature || rest.length) return null;
      const intact = verify(
        'sha256',
        Buffer.from(`${head}.${body}`),
        { key: publicKey, dsaEncoding: 'ieee-p1363' },
        Buffer.from(signature, 'base64url'),
      );
      if (!intact) return null;
      const claims = JSON.parse(Buffer.from(body, 'base64url').toString()) as Claims;
      return claims.exp !== undefined && claims.exp * 1000 <= time ? null : claims;
    },
  };
}
