/** How long a call may take and how often it is tried. */
export interface SubSettings {
  /** Milliseconds that one try may take. */
  readonly timeout: number;
  readonly timeBeforeRetry: number;
  /** Tries before the user is asked whether to go on. */
  readonly nbTryBeforeMessage: number;
  /** -1: the call never shows that it takes long. */
  readonly timeBeforelongLoadingMessage: number;
  /** Read for the connection test only: not 0 switches it off. */
  readonly disable: number;
}

export type CallKind = 'saveChanges' | 'executeQuery' | 'http' | 'online';

export interface LongRequest {
  /** Part of the address, or of the resource's name. */
  readonly url: string;
  readonly settings: Partial<SubSettings>;
}

export interface NetworkSettings extends Record<CallKind, SubSettings> {
  /** For requests that name no time-out. */
  readonly defaultTimeout: number;
  readonly listOfLongRequest: readonly LongRequest[];
  /** A breakdown that the server announces: its text replaces that of the retry dialog. */
  readonly CurrentError: { readonly enabled: boolean; readonly errorMessage: string };
  /** Where the shell's session is refused, the page loads anew; else she is signed out. */
  readonly reloadWhenUnauthorized?: boolean;
}

const kinds = ['saveChanges', 'executeQuery', 'http', 'online'] as const;

/** What the server tunes replaces the member of that name; fields that it leaves out keep their values. */
export function tuned<S extends NetworkSettings>(settings: S, answer: unknown): S {
  if (typeof answer !== 'object' || answer === null) return settings;
  const known = Object.entries(answer).filter(([name, value]) => name in settings && value !== null);
  const next = { ...settings, ...Object.fromEntries(known) };
  for (const kind of kinds) next[kind] = { ...settings[kind], ...next[kind] };
  return next;
}

/** A value of 0 in the call's own settings leaves the kind's value in force. */
export function withOverride(settings: SubSettings, override: Partial<SubSettings> = {}): SubSettings {
  return { ...settings, ...Object.fromEntries(Object.entries(override).filter(([, value]) => value)) };
}

export const longRequestOf = (settings: NetworkSettings, address: string): LongRequest | undefined =>
  settings.listOfLongRequest.find(({ url }) => address.includes(url));
