import { Injectable, signal } from '@angular/core';
import { currentDevice } from '#bridge/device';
import type { Renewal } from '#bridge/renewals';
import { type StorageKeyName, forgetOwn, readJson, readStored, writeStored } from '#bridge/storage';
import { bureauDatabase } from '#domain/rules/clientType';
import { capitalized } from '#kit/text/capitalized';
import { type Authentication, convertAuthentication } from './authentication.ts';
import { describeDevice } from './device/description.ts';
import { type Condition, DeviceStore } from './deviceStore.ts';
import { readParameter, writeParameter } from './parameters.ts';

/** One value of the session: read at once, from memory; templates that read it follow its changes. */
interface SessionValue {
  (): string;
  /** Memory and mirrors change at once; the promise ends with the device store. Undefined changes nothing. */
  set(value: string | undefined): Promise<void>;
}

interface Options {
  /** Copies for the management application and for picture addresses. */
  readonly mirrors?: readonly StorageKeyName[];
  readonly atSignOut?: 'keep';
  /** Other tabs renew it: each load takes it over. */
  readonly shared?: boolean;
  /** The value while nothing is stored. */
  readonly empty?: string;
}

/** Their names in the local storage belong to the copies for the management application. */
const notMoved = ['private_key', 'clientType', 'personneType'];
/** Stands in the device store, also after a sign-out: what it holds then counts, not what a tab has kept. */
const inUse = ['device_storage_used', 'true'] as const;

/** The one holder of the session and of the device's identity. */
@Injectable({ providedIn: 'root' })
export class StorageService {
  /** A simulated phone has a session of its own beside the browser's. */
  readonly name = ['session', currentDevice()?.id].filter(Boolean).join('-');
  private readonly store = new DeviceStore(this.name, () => [...this.entries(), inUse]);
  /** By its key in the device store, how a value is read from memory, and changed there and in its mirrors. */
  private readonly values = new Map<string, { read(): string; change(text: string | undefined): void }>();
  private readonly kept = new Set<string>();
  private readonly shared = new Set<string>();
  /** A load that is under way leaves these as they are. */
  private readonly writtenSinceLoad = new Set<string>();

  readonly token = this.value('id_token', { mirrors: ['token', 'accessToken'], shared: true });
  readonly refresh_token = this.value('refresh_token', { mirrors: ['refreshToken'], shared: true });
  readonly private_key = this.value('private_key', { mirrors: ['privateKey', 'module'] });
  readonly person_id = this.value('person_id', { mirrors: ['personId'] });
  readonly selected_person_id = this.value('selected_person_id');
  readonly client_id = this.value('client_id', { mirrors: ['clientId'], empty: '0' });
  readonly client_type = this.value('clientType', { mirrors: ['clientType'], atSignOut: 'keep' });
  readonly personne_type = this.value('personneType', { mirrors: ['personneType'], atSignOut: 'keep' });
  readonly locale_id = this.value('locale_id', { empty: 'fr-CA' });
  readonly roles = this.value('roles');
  readonly email = this.value('email', { mirrors: ['userName'] });
  /** JSON of the profiles. */
  readonly authentication = this.value('authentication');
  /** "true" between a sign-in and the choice of its profile. */
  readonly loginPending = this.value('loginPending', { mirrors: ['loginPending'] });

  /** "true" once the user has seen the terms that she had to accept. */
  readonly hasShownTermsConditions = this.value('hasShownTermsConditions');

  /** Saved user names, sorted, separated by commas. */
  readonly users = this.value('users', { atSignOut: 'keep' });
  readonly last_user = this.value('last_user', { atSignOut: 'keep' });
  /** "1" or "0". */
  readonly rememberMe = this.value('rememberMe', { atSignOut: 'keep' });
  /** The phone's name at the server's push service, for as long as the server sends it notifications. */
  readonly registrationId = this.value('registrationId', { atSignOut: 'keep' });
  /** "true": the new phone menu. */
  readonly newMenu = this.value('newMenu', { atSignOut: 'keep' });

  private loading?: Promise<void>;
  private loaded = false;

  /**
   * Reads the stored session; calls that meet share one run. After the first time only the tokens are read again: a
   * profile chosen in another tab must not slip under the work that is open here, nor when the page is loaded again.
   */
  loadCache(): Promise<void> {
    this.loading ??= this.load()
      .catch((error: unknown) => console.error('The stored session cannot be read:', error))
      .finally(() => (this.loading = undefined));
    return this.loading;
  }

  private async load(): Promise<void> {
    this.identifyDevice();
    this.writtenSinceLoad.clear();
    const stored = await this.stored().catch((error: unknown) => {
      const copy = this.copied();
      if (!copy.length) throw error;
      return new Map(copy);
    });
    if (!this.loaded) for (const [key, text] of ownProfile(stored)) stored.set(key, text);
    // Another tab has changed the user or the profile: the screen that this one showed last is not theirs.
    if (!this.loaded && readStored('privateKey') !== stored.get('private_key')) {
      for (const key of ['lastroute', 'lastRoot'] as const) forgetOwn(key);
    }
    for (const [key, { read, change }] of this.values) {
      // What is known stays as it is: the frame may just have written a newer token into the mirror.
      const isNews = !this.loaded || (this.shared.has(key) && stored.get(key) !== read());
      if (isNews && !this.writtenSinceLoad.has(key)) change(stored.get(key));
    }
    this.loaded = true;
    this.copy();
  }

  /** Browsers clear away what devices keep, also under an open page, and some refuse to keep anything. */
  private copy(): void {
    writeStored('session', JSON.stringify(Object.fromEntries(this.entries())));
  }

  private copied(): [key: string, text: string][] {
    return Object.entries(readJson<Record<string, string>>('session') ?? {}) as [string, string][];
  }

  private entries(): [key: string, text: string | undefined][] {
    return [...this.values].map(([key, { read }]) => [key, read() || undefined]);
  }

  /** Earlier versions kept the session in the local storage: it moves once, and leaves nothing there. */
  private async stored(): Promise<Map<string, string>> {
    const stored = await this.store.getAll();
    if (stored.has(inUse[0])) return stored;
    const moved = [...this.values.keys()].flatMap((key) => {
      const text = localStorage.getItem(key);
      return text && !notMoved.includes(key) ? [[key, text] as const] : [];
    });
    // The management application has roles there too.
    const isEarlier = moved.some(([key]) => key !== 'roles');
    const kept = isEarlier ? moved : this.copied();
    await this.store.set([...kept, inUse]);
    // Where nothing had to move, the device store was cleared away, and this holds what its user has not saved yet.
    for (const key of isEarlier ? Object.keys(localStorage) : []) {
      if (key !== 'deviceId' && key !== 'deviceInfo') localStorage.removeItem(key);
    }
    return new Map([...stored, ...kept]);
  }

  /** Ends the session; saved user names and the device's identity stay. */
  async clear(): Promise<void> {
    for (const key of ['lastroute', 'lastRoot', 'dontShowWarningNoTvAgain'] as const) writeStored(key, null);
    // Nobody goes back to the offline copies of a session that has ended: the management application then deletes them.
    void writeParameter('copiedAt', '');
    await this.write([...this.values.keys()].filter((key) => !this.kept.has(key)).map((key) => [key, '']));
  }

  /** Another tab has chosen a profile, or has signed in anew, since this one asked. */
  async isSettledElsewhere(): Promise<boolean> {
    const stored = await this.store.getAll().catch(() => new Map<string, string>());
    return !!this.loginPending() && !!stored.get('refresh_token') && !stored.get('loginPending');
  }

  /**
   * Takes over new tokens. False: another tab has ended the session that they belong to, or somebody else has signed in
   * there, and it stays so.
   */
  renew({ replaced, accessToken, refreshToken }: Renewal): Promise<boolean> {
    const tokens = [
      ['id_token', accessToken],
      ['refresh_token', refreshToken],
    ] as const;
    return this.write(tokens, { key: 'refresh_token', values: [replaced, refreshToken] });
  }

  private write(
    entries: readonly (readonly [key: string, text: string])[],
    only?: Condition,
  ): Promise<boolean> {
    for (const [key, text] of entries) {
      this.writtenSinceLoad.add(key);
      this.values.get(key)?.change(text);
    }
    this.copy();
    const stored = entries.map(([key, text]) => [key, text || undefined] as const);
    return this.store.setWhile(only, stored).catch((error: unknown) => {
      // Without its store the session still lasts as long as the page.
      console.error('The session is not stored:', error);
      return true;
    });
  }

  deviceId(): string {
    return readStored('deviceId') ?? '';
  }

  deviceInfo(): string {
    const info = readStored('deviceInfo') ?? '';
    return capitalized(info);
  }

  private identifyDevice(): void {
    const device = currentDevice();
    writeStored('deviceId', device?.id ?? (readStored('deviceId') || crypto.randomUUID()));
    writeStored('deviceInfo', describeDevice(device, navigator.userAgent));
  }

  authentications(): Authentication[] {
    return profilesIn(this.authentication());
  }

  /** The only profile, else the selected person's; the first while none is selected. */
  getCurrentAuthentication(): Authentication | null {
    const profiles = this.authentications();
    const selected = this.selected_person_id();
    if (profiles.length < 2 || !selected) return profiles[0] ?? null;
    const own = profiles.filter(({ personId }) => personId === selected);
    // One person may work at several clients.
    return own.find(({ privateKey }) => privateKey === this.private_key()) ?? own[0] ?? null;
  }

  /** Remembers a user name, and that it was the last. */
  async addUser(name: string): Promise<void> {
    await Promise.all([this.last_user.set(name), this.setUsers([...this.savedUsers(), name])]);
  }

  async removeUser(name: string): Promise<void> {
    if (this.last_user() === name) await this.last_user.set('');
    await this.setUsers(this.savedUsers().filter((other) => other !== name));
  }

  savedUsers(): string[] {
    return this.users().split(',').filter(Boolean);
  }

  async clearUserHistory(): Promise<void> {
    await Promise.all([this.last_user, this.users, this.rememberMe].map((value) => value.set('')));
  }

  private setUsers(names: readonly string[]): Promise<void> {
    return this.users.set([...new Set(names)].sort().join(','));
  }

  /** Where this tab's frame was last; in a new tab, that of any. */
  last_route(): string {
    return readStored('lastroute') ?? '';
  }

  last_root(): string {
    return readStored('lastRoot') ?? '';
  }

  is_admin(): boolean {
    return this.hasRole('1');
  }

  is_educator(): boolean {
    return !this.is_admin() && ['2', '3'].includes(this.personne_type());
  }

  is_contact(): boolean {
    return !this.is_admin() && !['2', '3'].includes(this.personne_type());
  }

  is_bc(): boolean {
    return this.private_key().startsWith(bureauDatabase);
  }

  is_tolvanex(): boolean {
    return this.hasRole('TOLVANEX');
  }

  private hasRole(role: string): boolean {
    return this.roles().split(',').includes(role);
  }

  /** False while the management application works without a connection. */
  async isOnline(): Promise<boolean> {
    const connection = await readParameter('connection');
    return !connection || connection === 'online';
  }

  /** Whoever has just signed in has a connection, and must not find the offline copy of the last user. */
  goOnline(): Promise<void> {
    return writeParameter('connection', 'online');
  }

  /** This profile has copies on the device to work with while there is no connection. */
  async hasOfflineCopies(): Promise<boolean> {
    const [, owner] = ((await readParameter('copiedAt')) ?? '').split(' ');
    return !!owner && owner === this.private_key();
  }

  /** The page begins anew with them. */
  async returnToCopies(): Promise<void> {
    await writeParameter('connection', 'offline');
    location.reload();
    await new Promise(() => undefined);
  }

  private value(key: string, { mirrors = [], atSignOut, shared, empty = '' }: Options = {}): SessionValue {
    const memory = signal(empty);
    const read = () => memory();
    this.values.set(key, {
      read,
      change: (text) => {
        memory.set(text || empty);
        for (const mirror of mirrors) writeStored(mirror, text || empty);
      },
    });
    if (atSignOut === 'keep') this.kept.add(key);
    if (shared) this.shared.add(key);
    return Object.assign(read, {
      set: async (text: string | undefined) => {
        if (text !== undefined) await this.write([[key, text]]);
      },
    });
  }
}

function profilesIn(text: string | undefined): Authentication[] {
  try {
    return (JSON.parse(text || '[]') as Record<string, unknown>[]).map(convertAuthentication);
  } catch {
    return []; // stored by another version: the user is asked to sign in again
  }
}

/** The profile in which this tab worked, while its user is still signed in and has chosen another one elsewhere since. */
function ownProfile(stored: ReadonlyMap<string, string>): [key: string, text: string][] {
  if (readStored('userName') !== stored.get('email') || readStored('loginPending')) return [];
  const own = profilesIn(stored.get('authentication')).find(
    ({ privateKey }) => privateKey === readStored('privateKey'),
  );
  if (!own || own.privateKey === stored.get('private_key')) return [];
  return [
    ['private_key', own.privateKey],
    ['person_id', own.personId],
    ['selected_person_id', own.personId],
    ['client_id', own.clientId],
    ['clientType', readStored('clientType') ?? own.clientType],
    ['personneType', own.personType],
    ['locale_id', own.localeId],
    ['roles', own.roles],
  ];
}
