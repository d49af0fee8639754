import { config } from '../common/config.ts';

/** A visitor who follows a partner's link: whose link it was is kept for a later registration. */
export function keepAffiliation(address: string): boolean {
  const id = /[?&]affiliationId=(\d+)(?=[&#]|$)/.exec(address)?.[1];
  if (!id) return false;
  const seconds = config.affiliation.nbDaysBeforeCookieExpire * 24 * 3600;
  document.cookie = `affiliationId=${id}; path=/; max-age=${seconds}; samesite=lax`;
  return true;
}
