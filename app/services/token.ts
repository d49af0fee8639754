/** What the token endpoint answers. */
export interface Grant {
  readonly access_token?: string;
  readonly refresh_token?: string;
  /** Seconds. */
  readonly expires_in?: number;
}

const minute = (time: number) => Math.floor(time / 60000);

/** A token is renewed from four minutes before its last minute on; one without a known end, at once. */
export const isAboutToExpire = (expiry: number | undefined, now: number): boolean =>
  expiry === undefined || minute(expiry) - 4 <= minute(now);

/** Fields of a form; those without a value are left out. A space becomes %20. */
export const formEncoded = (fields: Record<string, string | null>): string =>
  Object.entries(fields)
    .filter((field): field is [string, string] => field[1] !== null)
    .map((field) => field.map(encodeURIComponent).join('='))
    .join('&');
