/**
 * What shell and management application leave for each other in the browser's storages and in the local database.
 * `writer` says who may write a key; the other one only reads it.
 */
interface StorageKey {
  /**
   * `session` lasts as long as the tab, `local` outlives it. With `both` each tab keeps its own value, and a new tab
   * begins with the one that any tab wrote last.
   */
  readonly store: 'session' | 'local' | 'both';
  readonly writer: 'shell' | 'app' | 'both';
}

const storageKeys = {
  /** JSON of `GlobalEnvironment`, written at every start of the shell, before the frame opens. */
  globalEnvironment: { store: 'session', writer: 'shell' },

  /** Each application writes the tokens that it obtains; the shell hears the other's through storage events. */
  accessToken: { store: 'session', writer: 'both' },
  refreshToken: { store: 'session', writer: 'both' },
  /** Key of the chosen profile; travels as the header `PrivateKey`. */
  module: { store: 'session', writer: 'shell' },
  /** Number of the profile's client, as text; "0" without a profile. */
  clientId: { store: 'session', writer: 'shell' },
  /** Number of the profile's client type, as text. */
  clientType: { store: 'session', writer: 'shell' },
  /** 1 parent, 2 employee or provider, 3 user. */
  personneType: { store: 'session', writer: 'shell' },
  /** The signed-in user's e-mail. */
  userName: { store: 'session', writer: 'shell' },
  /** "true" until the profile is chosen. */
  loginPending: { store: 'session', writer: 'shell' },

  /** Why the last session of this tab has ended, when its user did not ask for it: "refused" or "elsewhere". */
  sessionEnd: { store: 'session', writer: 'shell' },
  /** JSON of the session: what a tab goes on with when the device store has lost it, or keeps nothing. */
  session: { store: 'session', writer: 'shell' },
  /** Sealed: see `unsaved.ts`. */
  unsaved: { store: 'session', writer: 'both' },
  /** The same of a page that nobody sees, which a phone may close. */
  unsavedHidden: { store: 'local', writer: 'both' },

  /** Token, profile key and person for the shell's picture addresses. */
  token: { store: 'session', writer: 'shell' },
  privateKey: { store: 'session', writer: 'shell' },
  personId: { store: 'session', writer: 'shell' },
  /** Ends the picture addresses, so that changed pictures load anew. */
  rnd_image: { store: 'session', writer: 'shell' },

  /** Identity and description of the device, sent with every grant; both survive the sign-out. */
  deviceId: { store: 'local', writer: 'shell' },
  deviceInfo: { store: 'local', writer: 'shell' },
  /** Address and route group that the frame showed last. */
  lastroute: { store: 'both', writer: 'both' },
  lastRoot: { store: 'both', writer: 'both' },
  /** JSON of what the attendance screen remembers on this device. */
  optionsPresenceAff: { store: 'local', writer: 'app' },
  /** JSON of the special day for which a school takes attendance on this device, and its date. */
  journeeSpeciale: { store: 'local', writer: 'app' },
  /** JSON of how the user likes a child's file. */
  enfantAffName: { store: 'local', writer: 'app' },
  /** JSON of what the weekly schedule of the employees shows on this device. */
  optionsAffName: { store: 'local', writer: 'app' },
  /** JSON of how this device shows the school service's schedule, with the group chosen last. */
  optionsAffNameHoraireEnfant: { store: 'local', writer: 'app' },
  /** JSON of how this device shows the timesheets, and how the manager's editor shows one of them. */
  optionsFtAffName: { store: 'local', writer: 'app' },
  optionsFtEditName: { store: 'local', writer: 'app' },
  /** JSON of how this device shows the analysis of attendance. */
  optionsAnalyseAffName: { store: 'local', writer: 'app' },
  /** Installation and function that an employee filters her timesheet by. */
  fteIns: { store: 'local', writer: 'app' },
  fteFonc: { store: 'local', writer: 'app' },
  /** JSON of the answers of visit reports that are not saved yet. */
  reponsesVisite: { store: 'local', writer: 'app' },
  /** JSON of the signatures that are drawn under a report and not accepted yet. */
  dessinsVisite: { store: 'local', writer: 'app' },
  /** The same of an employee's file. */
  employeAffName: { store: 'local', writer: 'app' },
  /** The same of a child on the provincial waiting list. */
  place05AffName: { store: 'local', writer: 'app' },
  /** And of a user's file. */
  userAffName: { store: 'local', writer: 'app' },
  /** Application whose connections were looked at last. */
  connexionlist: { store: 'local', writer: 'app' },
  /** How the user likes the list of employees. */
  employeslist: { store: 'local', writer: 'app' },
  /** The TV screen chosen in the content list; "0" for all. */
  screen: { store: 'local', writer: 'shell' },
  dontShowWarningNoTvAgain: { store: 'local', writer: 'shell' },
} as const satisfies Record<string, StorageKey>;

export type StorageKeyName = keyof typeof storageKeys;

/** The tab's own value comes first. */
const storesOf = (key: StorageKeyName): readonly Storage[] => {
  const { store } = storageKeys[key];
  if (store === 'both') return [sessionStorage, localStorage];
  return [store === 'session' ? sessionStorage : localStorage];
};

/**
 * Without the storage of the tab no session can begin: the management application would not find it. The other one may be
 * full, but must be there.
 */
export function canStore(): boolean {
  try {
    localStorage.getItem('essai');
    sessionStorage.setItem('essai', '');
    sessionStorage.removeItem('essai');
    return true;
  } catch {
    return false;
  }
}

export function readStored(key: StorageKeyName): string | null {
  const values = storesOf(key).map((store) => store.getItem(key));
  return values.find((value) => value !== null) ?? null;
}

/** A record that was written as JSON; null when there is none that can be read. */
export function readJson<T>(key: StorageKeyName): Partial<T> | null {
  try {
    return JSON.parse(readStored(key) ?? 'null');
  } catch {
    return null;
  }
}

export function writeStored(key: StorageKeyName, value: string | null): void {
  for (const store of storesOf(key)) writeTo(store, key, value);
}

/** What finds no room is not kept: nobody's work may end because a browser's storage is full. */
export function writeTo(store: Storage, key: string, value: string | null): void {
  try {
    if (value === null) store.removeItem(key);
    else store.setItem(key, value);
  } catch (error) {
    console.error(`[storage] ${key}`, error);
  }
}

/** Until the tab writes it anew, a value of `both` is the one that any tab wrote last. */
export const forgetOwn = (key: StorageKeyName): void => sessionStorage.removeItem(key);

/** Name of the lock (`navigator.locks`) under which either application, in any tab, sends a refresh grant. */
export const refreshLock = 'tolvanex-refresh';

/** Name of the lock that one application of a page holds while it lives and may keep something under `unsavedHidden`. */
export const hiddenLock = (writer: string): string => `tolvanex-hidden ${writer}`;

/** Name of the lock that a page holds while it lives and keeps something in the store `waiting`; so does who sends it later. */
export const waitingLock = (page: string): string => `tolvanex-waiting ${page}`;

/** Addresses end with "/". */
export interface GlobalEnvironment {
  readonly isSchool: boolean;
  readonly apiUrl: string;
  readonly hubHostName: string;
  readonly version: string;
  readonly supportEmail: string;
}

/**
 * The local database that both applications open: SQLite on phones and tablets, else the browser's own. The parameter
 * `connection` is "offline" while the management application works without a connection; anything missing means online.
 * `copiedAt` says when the copies for it were made, in milliseconds, and after a blank the key of the profile whose they
 * are; it is empty once nobody needs them any more.
 */
export const localDatabase = { name: 'tolvanex', location: 'default', browserVersion: 4 } as const;

export const localTables = [
  'CREATE TABLE IF NOT EXISTS params (id TEXT PRIMARY KEY, value TEXT)',
  'CREATE TABLE IF NOT EXISTS data (id TEXT PRIMARY KEY, display TEXT, value TEXT, type TEXT, load TEXT)',
  "INSERT OR IGNORE INTO params (id, value) VALUES ('connection', 'online')",
] as const;

/**
 * Opens the browser's form of the local database: the stores `params` (bare values), `data` (records with an id), and
 * `waiting`: texts of what each page of the management application has not saved yet. No sign-out empties the last one.
 */
export function openBrowserDatabase(): Promise<IDBDatabase> {
  return openIndexed(localDatabase.name, localDatabase.browserVersion, (database) => {
    const { objectStoreNames } = database;
    if (!objectStoreNames.contains('params')) database.createObjectStore('params');
    if (!objectStoreNames.contains('data')) database.createObjectStore('data', { keyPath: 'id' });
    if (!objectStoreNames.contains('waiting')) database.createObjectStore('waiting');
  });
}

/**
 * Safari leaves an opening without an answer at times, for ever, and answers the next. Where it answers none, nobody
 * waits so long again.
 */
const patience = { first: 5000, afterSilence: 1000 } as const;
let isSilent = false;

export function openIndexed(
  name: string,
  version: number,
  upgrade: (database: IDBDatabase) => void,
): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open(name, version);
    let isGivenUp = false;
    const giveUp = () => {
      isGivenUp = isSilent = true;
      reject(new Error(`The browser does not open "${name}".`));
    };
    const timer = setTimeout(giveUp, isSilent ? patience.afterSilence : patience.first);
    request.onupgradeneeded = () => upgrade(request.result);
    request.onsuccess = () => {
      clearTimeout(timer);
      isSilent = false;
      if (isGivenUp) return request.result.close();
      // Lets another tab raise the version or delete the database.
      request.result.onversionchange = () => request.result.close();
      resolve(request.result);
    };
    request.onerror = () => {
      clearTimeout(timer);
      reject(request.error);
    };
    request.onblocked = () => reject(new Error('La base locale est retenue par un autre onglet.'));
  });
}
