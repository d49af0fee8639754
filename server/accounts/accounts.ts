import { randomBytes, randomUUID } from 'node:crypto';
import type { DatabaseSync } from 'node:sqlite';
import type { Row } from '#domain/entities/index';
import { newKey, signer, type Signer } from './jwt.ts';
import { clients, type ClientName } from './clients.ts';
import { fingerprint } from './passwords.ts';

/** What opens the door: an e-mail address and what its owner knows or holds. Who she is stands in the clients' databases. */
export interface Account {
  email: string;
  password: string | null;
  /** 1 once the owner has confirmed the address. */
  active: number;
  /** The secret of her authenticator application. */
  otp: string | null;
}

/** Whom an address opens, or has opened, by the name that she had then: the file may be somebody else's since. */
export type Holder = Pick<Row<'personne'>, 'id' | 'nom' | 'prenom'>;

/** One sign-in on one device: its tokens live and die together. */
export interface SignIn {
  id: string;
  email: string;
}

const tables = `
  CREATE TABLE IF NOT EXISTS account (email TEXT PRIMARY KEY, password TEXT, active INTEGER NOT NULL DEFAULT 0, otp TEXT);
  CREATE TABLE IF NOT EXISTS enrolment (email TEXT NOT NULL, device_id TEXT NOT NULL, secret TEXT NOT NULL,
    expires INTEGER NOT NULL, PRIMARY KEY (email, device_id));
  CREATE TABLE IF NOT EXISTS sign_in (id TEXT PRIMARY KEY, email TEXT NOT NULL, refresh TEXT NOT NULL UNIQUE,
    device_id TEXT NOT NULL, expires INTEGER NOT NULL);
  CREATE INDEX IF NOT EXISTS sign_in_email ON sign_in (email);
  CREATE TABLE IF NOT EXISTS account_profile (key TEXT PRIMARY KEY, email TEXT NOT NULL, client TEXT NOT NULL,
    personne_id TEXT NOT NULL, installation_id INTEGER, UNIQUE (email, client, personne_id));
  CREATE TABLE IF NOT EXISTS former_holder (email TEXT NOT NULL, id TEXT NOT NULL, nom TEXT, prenom TEXT);
  CREATE TABLE IF NOT EXISTS code (code TEXT PRIMARY KEY, email TEXT NOT NULL, expires INTEGER NOT NULL);
  CREATE TABLE IF NOT EXISTS accepted_term (email TEXT NOT NULL, term TEXT NOT NULL, date INTEGER NOT NULL,
    PRIMARY KEY (email, term));
  CREATE TABLE IF NOT EXISTS signing_key (jwk TEXT NOT NULL);
`;

/** "Come back tomorrow without signing in again": each refresh starts the thirty days anew. */
const signInLife = 30 * 24 * 3600_000;
/** Long enough to install an authenticator application. */
const enrolmentLife = 30 * 60_000;
/** The one form of an address by which accounts are known. */
export const fold = (email: string) => email.trim().toLowerCase();

export class Accounts {
  readonly signer: Signer;
  private readonly db: DatabaseSync;

  constructor(db: DatabaseSync) {
    db.exec(tables);
    this.db = db;
    const kept = db.prepare('SELECT jwk FROM signing_key').get() as { jwk: string } | undefined;
    const key = kept ? JSON.parse(kept.jwk) : newKey();
    if (!kept) db.prepare('INSERT INTO signing_key VALUES (?)').run(JSON.stringify(key));
    this.signer = signer(key);
  }

  find(email: string): Account | undefined {
    return this.db.prepare('SELECT * FROM account WHERE email = ?').get(fold(email)) as Account | undefined;
  }

  /** Its owner has confirmed the address, and comes in by it. */
  isActive(email: string): boolean {
    return !!this.find(email)?.active;
  }

  /** Creates the account or changes some of its fields. */
  save(email: string, changes: Partial<Omit<Account, 'email'>>): void {
    const names = Object.keys(changes) as (keyof typeof changes)[];
    this.db.prepare('INSERT OR IGNORE INTO account (email) VALUES (?)').run(fold(email));
    this.db
      .prepare(`UPDATE account SET ${names.map((name) => `${name} = ?`).join(', ')} WHERE email = ?`)
      .run(...names.map((name) => changes[name] ?? null), fold(email));
  }

  delete(email: string): void {
    this.signOutEverywhere(email);
    for (const table of ['account_profile', 'former_holder', 'account', 'code', 'enrolment']) {
      this.db.prepare(`DELETE FROM ${table} WHERE email = ?`).run(fold(email));
    }
  }

  /** What opened it does so no more: whoever reads the letters of its address chooses a new password. */
  close(email: string): void {
    for (const table of ['account_profile', 'former_holder'])
      this.db.prepare(`DELETE FROM ${table} WHERE email = ?`).run(fold(email));
    if (!this.find(email)) return;
    this.signOutEverywhere(email);
    this.forgetCodes(email);
    this.save(email, { password: null, active: 0 });
    this.setOtp(email, null);
  }

  /** She still knows the password, though her file is closed or has another address. */
  addFormerHolder(email: string, { id, nom, prenom }: Holder): void {
    this.db.prepare('INSERT INTO former_holder VALUES (?, ?, ?, ?)').run(fold(email), id, nom, prenom);
  }

  /** Those whom this address opens no more, since its last password began. */
  formerHolders(email: string): Holder[] {
    return this.db
      .prepare('SELECT DISTINCT id, nom, prenom FROM former_holder WHERE email = ?')
      .all(fold(email)) as unknown as Holder[];
  }

  /** Its pages as this person end; what it opens elsewhere stays open. */
  endProfile(email: string, client: ClientName, personneId: string): void {
    this.db
      .prepare('DELETE FROM account_profile WHERE email = ? AND client = ? AND personne_id = ?')
      .run(fold(email), client, personneId);
  }

  /** As whom this account has come in at a client, the first one first. */
  personsOf(email: string, client: ClientName): string[] {
    return this.db
      .prepare('SELECT personne_id FROM account_profile WHERE email = ? AND client = ? ORDER BY rowid')
      .all(fold(email), client)
      .map(({ personne_id }) => String(personne_id));
  }

  /** The key under which this account works as that person; made at her first sign-in. */
  keyOf(email: string, client: ClientName, personneId: string): string {
    const key = `${clients[client].code}_${randomUUID().replaceAll('-', '')}`;
    this.db
      .prepare('INSERT OR IGNORE INTO account_profile (key, email, client, personne_id) VALUES (?, ?, ?, ?)')
      .run(key, fold(email), client, personneId);
    const found = this.db
      .prepare('SELECT key FROM account_profile WHERE email = ? AND client = ? AND personne_id = ?')
      .get(fold(email), client, personneId) as { key: string };
    return found.key;
  }

  profile(key: string) {
    return this.db.prepare('SELECT * FROM account_profile WHERE key = ?').get(key) as
      | {
          key: string;
          email: string;
          client: ClientName;
          personne_id: string;
          installation_id: number | null;
        }
      | undefined;
  }

  /**
   * The secret that a device shows until its user has typed a first code. Each has its own, and not for long: whoever has
   * seen another one makes no code that counts.
   */
  enrolment(email: string, deviceId: string): string | undefined {
    const found = this.db
      .prepare('SELECT secret FROM enrolment WHERE email = ? AND device_id = ? AND expires > ?')
      .get(fold(email), deviceId, Date.now());
    return found?.['secret'] as string | undefined;
  }

  beginEnrolment(email: string, deviceId: string, secret: string): void {
    this.db.prepare('DELETE FROM enrolment WHERE expires <= ?').run(Date.now());
    this.db
      .prepare('INSERT OR IGNORE INTO enrolment VALUES (?, ?, ?, ?)')
      .run(fold(email), deviceId, secret, Date.now() + enrolmentLife);
  }

  /** From now on her codes are made with this secret, or with none. */
  setOtp(email: string, otp: string | null): void {
    this.save(email, { otp });
    this.db.prepare('DELETE FROM enrolment WHERE email = ?').run(fold(email));
  }

  acceptTerms(email: string, terms: readonly string[]): void {
    const accept = this.db.prepare('INSERT OR IGNORE INTO accepted_term VALUES (?, ?, ?)');
    for (const term of terms) accept.run(fold(email), term, Date.now());
  }

  /** Remembers the installation that this profile works in. */
  setInstallation(key: string, installationId: number): void {
    this.db.prepare('UPDATE account_profile SET installation_id = ? WHERE key = ?').run(installationId, key);
  }

  /** Keeps a code that travels to its owner by another road; it works once. */
  keepCode(code: string, email: string, minutes: number): void {
    this.db.prepare('DELETE FROM code WHERE expires <= ?').run(Date.now());
    this.db
      .prepare('INSERT OR REPLACE INTO code VALUES (?, ?, ?)')
      .run(fingerprint(code), fold(email), Date.now() + minutes * 60_000);
  }

  /** Whose code it is, while it works. */
  ownerOf(code: string): string | undefined {
    const found = this.db
      .prepare('SELECT email FROM code WHERE code = ? AND expires > ?')
      .get(fingerprint(code), Date.now());
    return found?.['email'] as string | undefined;
  }

  useCode(code: string): string | undefined {
    const email = this.ownerOf(code);
    this.db.prepare('DELETE FROM code WHERE code = ?').run(fingerprint(code));
    return email;
  }

  /** A letter of yesterday must not undo what the owner has decided since. */
  forgetCodes(email: string): void {
    this.db.prepare('DELETE FROM code WHERE email = ?').run(fold(email));
  }

  signIn(email: string, deviceId: string): { signIn: SignIn; refreshToken: string } {
    const refreshToken = randomBytes(32).toString('base64url');
    const signIn = { id: randomUUID(), email: fold(email) };
    this.db.prepare('DELETE FROM sign_in WHERE expires <= ?').run(Date.now());
    this.db
      .prepare('INSERT INTO sign_in (id, email, device_id, expires, refresh) VALUES (?, ?, ?, ?, ?)')
      .run(signIn.id, signIn.email, deviceId, Date.now() + signInLife, fingerprint(refreshToken));
    return { signIn, refreshToken };
  }

  /** The shell, the frame and a second tab hold the same refresh token, so using it leaves it valid. */
  prolong(refreshToken: string): SignIn | undefined {
    return this.db
      .prepare('UPDATE sign_in SET expires = ? WHERE refresh = ? AND expires > ? RETURNING id, email')
      .get(Date.now() + signInLife, fingerprint(refreshToken), Date.now()) as SignIn | undefined;
  }

  isSignedIn(id: string): boolean {
    return !!this.db.prepare('SELECT 1 FROM sign_in WHERE id = ? AND expires > ?').get(id, Date.now());
  }

  /** The open ones of this address. */
  signInsOf(email: string): string[] {
    const open = this.db.prepare('SELECT id FROM sign_in WHERE email = ? AND expires > ?');
    return open.all(email, Date.now()).map(({ id }) => String(id));
  }

  signOut(id: string): void {
    this.db.prepare('DELETE FROM sign_in WHERE id = ?').run(id);
  }

  signOutEverywhere(email: string): void {
    this.db.prepare('DELETE FROM sign_in WHERE email = ?').run(fold(email));
  }
}

const opened = new WeakMap<DatabaseSync, Accounts>();

export function accountsOf(common: DatabaseSync): Accounts {
  let accounts = opened.get(common);
  if (!accounts) opened.set(common, (accounts = new Accounts(common)));
  return accounts;
}
