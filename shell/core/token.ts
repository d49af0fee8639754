import { jwtDecode } from 'jwt-decode';
import { timeNow } from '#kit/timing/clock';

export type Claims = Readonly<Record<string, unknown>> & { readonly exp?: number };

/** A token without an end never expires; one that cannot be read is worth nothing. */
export function isExpired(token: string): boolean {
  const claims = claimsOf(token);
  return !claims || (claims.exp !== undefined && claims.exp * 1000 <= timeNow());
}

export function claimsOf(token: string): Claims | undefined {
  try {
    return jwtDecode<Claims>(token);
  } catch {
    return undefined;
  }
}
